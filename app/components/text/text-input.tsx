import type { Ref } from "react"
import { TextInput as PlatformTextInput, type TextInputProps } from "react-native"
import { isRTL } from "../../i18n"
import { color, typography } from "../../theme"
import { direction } from "./direction"

/** A plain text field with the application's font and writing direction. The caller styles its box. */
export const TextInput = ({ style, ...rest }: TextInputProps & { ref?: Ref<PlatformTextInput> }) => (
  <PlatformTextInput
    allowFontScaling={false}
    {...direction()}
    {...rest}
    style={[
      {
        fontFamily: typography.primary,
        color: color.text,
        textAlign: isRTL() ? "right" : "left",
        // Otherwise the field doesn't shrink in a browser, and pushes out what is beside it.
        minWidth: 0,
        // No outline by the browser, because the field already has a box.
        outlineStyle: "solid",
        outlineWidth: 0,
      },
      style,
    ]}
  />
)

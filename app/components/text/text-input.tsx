import type { Ref } from "react"
import { TextInput as PlatformTextInput, type TextInputProps } from "react-native"
import { isRTL } from "../../i18n"
import { color, typography } from "../../theme"
import { direction } from "./direction"

/** The plain text field: typeface and writing direction. The look of its box is its owner's. */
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
        // In a browser it would push out what stands beside it.
        minWidth: 0,
        // The box around the field shows where one types; a browser would draw another.
        outlineStyle: "solid",
        outlineWidth: 0,
      },
      style,
    ]}
  />
)

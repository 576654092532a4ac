import { type StyleProp, StyleSheet, View, type ViewStyle } from "react-native"
import { IconButton } from "../../../components/icon-button"
import { Segments } from "../../../components/segments"
import { Text } from "../../../components/text"
import { TickRow } from "../../../components/tick-row"
import { translate } from "../../../i18n"
import { color } from "../../../theme"

export type YesNo = "YES" | "NO" | "NONE"

type YesNoFieldProps = {
  /** Two buttons or, where there is little room, rows with checkboxes. */
  preset?: "default" | "checkbox"
  selected?: YesNo
  label?: string
  activeColor?: string
  onSelect: (answer: YesNo) => void
  style?: StyleProp<ViewStyle>
}

const answers = ["YES", "NO"] as const

/** Asks for yes or no. The answer can be withdrawn; the caller holds it. */
export const YesNoField = ({
  preset = "default",
  selected = "NONE",
  label,
  activeColor = color.palette.black,
  onSelect,
  style,
}: YesNoFieldProps) => {
  const isAnswered = selected !== "NONE"
  return (
    <View role="group" aria-label={label} style={[styles.field, style]}>
      <Text style={styles.label}>{label}</Text>
      {preset === "default" ? (
        <View style={styles.row}>
          <Segments
            segments={answers.map((key) => ({ key, label: translate(`common.${key}`) }))}
            active={selected}
            onPress={onSelect}
            tint={activeColor}
            style={styles.buttons}
          />
          {isAnswered && (
            <IconButton
              icon="close-circle-outline"
              label={`${translate("common.clear")} ${label ?? ""}`}
              color={activeColor}
              onPress={() => onSelect("NONE")}
            />
          )}
        </View>
      ) : (
        [...answers, ...(isAnswered ? (["NONE"] as const) : [])].map((answer) => (
          <TickRow
            key={answer}
            text={translate(`common.${answer}`)}
            hasBox
            isTicked={answer === selected}
            tint={activeColor}
            onPress={() => onSelect(answer)}
          />
        ))
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  field: { width: "100%", gap: 8 },
  label: { fontSize: 16, lineHeight: 23 },
  row: { flexDirection: "row", alignItems: "center", gap: 4 },
  buttons: { flex: 1, maxWidth: 260 },
})

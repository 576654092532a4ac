import { StyleSheet, View } from "react-native"
import { Icon } from "../../../components/icon"
import { Pressable } from "../../../components/pressable"
import { Text } from "../../../components/text"
import { translate } from "../../../i18n"
import { color, tailwindPalette, typography } from "../../../theme"
import { lookOf, statuses, statusTx } from "../marks"

type StatusBoxesProps = {
  status?: string
  isUpdating: boolean
  disabled: boolean
  onPress: (status: string) => void
}

/** The status of the work order, with a button for each other one. */
export const StatusBoxes = ({ status: current, isUpdating, disabled, onPress }: StatusBoxesProps) => (
  <View style={styles.area}>
    <Text style={styles.title}>
      {translate("workOrders.status")}{" "}
      <Text style={styles.hint}>
        ({translate(isUpdating ? "workOrders.updating" : "workOrders.tapToUpdate")})
      </Text>
    </Text>
    <View role="radiogroup" style={styles.boxes}>
      {statuses.map((status) => {
        const { icon, style } = lookOf(status)
        const isCurrent = status === current
        const fill = status === "open" ? color.darkPurple : style.color
        const ink = isCurrent ? color.light : tailwindPalette.gray[500]
        return (
          <Pressable
            key={status}
            role="radio"
            aria-checked={isCurrent}
            disabled={disabled}
            onPress={() => onPress(status)}
            style={({ pressed }) => [
              styles.box,
              isCurrent && { backgroundColor: fill, borderColor: fill },
              pressed && styles.pressed,
            ]}
          >
            <Icon name={icon} size={20} color={ink} />
            <Text tx={statusTx(status)} numberOfLines={2} style={[styles.text, { color: ink }]} />
          </Pressable>
        )
      })}
    </View>
  </View>
)

const styles = StyleSheet.create({
  area: { gap: 8, paddingHorizontal: 12, paddingBottom: 10 },
  title: { fontFamily: typography.bold, fontSize: 15 },
  hint: { fontSize: 13, color: color.grey_600 },
  boxes: { flexDirection: "row", gap: 6 },
  box: {
    flex: 1,
    alignItems: "center",
    justifyContent: "center",
    gap: 2,
    minHeight: 62,
    paddingHorizontal: 2,
    paddingVertical: 4,
    borderWidth: 1,
    borderColor: tailwindPalette.gray[300],
    borderRadius: 8,
  },
  pressed: { opacity: 0.6 },
  text: { fontSize: 11, lineHeight: 15, textAlign: "center" },
})

import { StyleSheet, View } from "react-native"
import { Icon, type IconType } from "../../../components/icon"
import { Pressable } from "../../../components/pressable"
import { Text } from "../../../components/text"
import { counted, translate } from "../../../i18n"
import type { RootStore } from "../../../models"
import { color, palette } from "../../../theme"
import { getFormattedDate, isolated } from "../../../utils"

type Transfer = RootStore["salesTransferStore"]["transfers"][number]
type Status = { text: string; tint: string; icon: string; iconType?: IconType }

const statuses: Readonly<Record<string, Status>> = {
  approved: { text: "Approved", tint: "#9b59b6", icon: "checkmark" },
  pending: {
    text: "Pending",
    tint: palette.internationalOrange,
    icon: "hand-back-right",
    iconType: "MaterialCommunityIcons",
  },
  rejected: { text: "Rejected", tint: "#FF334C", icon: "thumbs-down" },
  processing: { text: "Processing", tint: "#2980b9", icon: "swap-horizontal" },
  processed: { text: "Completed", tint: "green", icon: "thumbs-up" },
}

/** One transfer. A press shows its goods. */
export const TransfersItem = ({ transfer, onPress }: { transfer: Transfer; onPress: () => void }) => {
  const { from, serial_number, time, to, variants } = transfer
  const status = statuses[transfer.status ?? ""]
  return (
    <Pressable
      role="link"
      onPress={onPress}
      style={({ pressed }) => [styles.card, pressed && styles.pressed]}
    >
      <View style={styles.row}>
        <Text style={styles.number}>{serial_number?.formatted}</Text>
        <Text style={styles.count}>{counted(variants?.length ?? 0, "SalesTransferScreen.items")}</Text>
      </View>
      <Place
        icon="warehouse"
        text={`${translate("SalesTransferScreen.from")}${isolated(from?.name ?? "")}`}
      />
      <Place icon="city" text={`${translate("SalesTransferScreen.to")} ${isolated(to?.name ?? "")}`} />
      {status && (
        <View style={styles.row}>
          <View style={[styles.badge, { backgroundColor: status.tint }]}>
            <Icon type={status.iconType} name={status.icon} size={14} color={color.light} />
          </View>
          <Text style={[styles.status, { color: status.tint }]}>{status.text}</Text>
          <Text style={styles.date}>{getFormattedDate(time, "YYYY-MM-DD")}</Text>
        </View>
      )}
    </Pressable>
  )
}

const Place = ({ icon, text }: { icon: string; text: string }) => (
  <View style={styles.row}>
    <Icon type="MaterialCommunityIcons" name={icon} size={18} color={color.grey_600} />
    <Text numberOfLines={1} style={styles.place}>
      {text}
    </Text>
  </View>
)

const styles = StyleSheet.create({
  card: {
    gap: 8,
    marginHorizontal: 16,
    marginTop: 12,
    padding: 14,
    borderRadius: 10,
    backgroundColor: color.greyBackground,
  },
  pressed: { opacity: 0.6 },
  row: { flexDirection: "row", alignItems: "center", gap: 8 },
  number: { flex: 1, fontSize: 16, fontWeight: "bold" },
  count: { color: color.danger, fontWeight: "bold" },
  place: { flex: 1, fontSize: 15 },
  badge: { width: 24, height: 24, borderRadius: 12, alignItems: "center", justifyContent: "center" },
  status: { flex: 1, fontSize: 15, fontWeight: "bold" },
  date: { fontSize: 14 },
})

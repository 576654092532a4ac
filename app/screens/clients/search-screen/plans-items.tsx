import { StyleSheet, View } from "react-native"
import { ClientAvatar } from "../../../components/client-avatar"
import { ClientPlace } from "../../../components/client-place"
import { Icon } from "../../../components/icon"
import { Pressable } from "../../../components/pressable"
import { Text } from "../../../components/text"
import type { TxKey } from "../../../i18n"
import type { RootStore } from "../../../models"
import { color } from "../../../theme"
import { timesText } from "./texts"

export type Trip = RootStore["plansStore"]["todayPlans"][number]["trips"][number]

type PlansItemsProps = {
  trip: Trip
  /** The id of the visited client, or "0" without a visit. */
  activeTrip: string
  showNearByClients: boolean
  avatarColor: string
  handlePressClient: () => void
}

const states = {
  completed: { tx: "searchScreen.visitCompleted", dot: color.success, text: color.palette.grey_500 },
  running: { tx: "searchScreen.inProgress", dot: color.primary, text: color.palette.salesInvoice },
  upcoming: { tx: "searchScreen.upcommingVisit", dot: color.danger, text: color.palette.grey_500 },
} satisfies Record<string, { tx: TxKey; dot: string; text: string }>

/** A planned visit. Only one that is still to come can be chosen. */
export const PlansItems = ({
  trip: { client, from, to, isCompleted },
  activeTrip,
  showNearByClients,
  avatarColor,
  handlePressClient,
}: PlansItemsProps) => {
  const state = isCompleted ? "completed" : client.client_id === activeTrip ? "running" : "upcoming"
  const isUpcoming = state === "upcoming"
  const name = client.name ?? ""
  const times = timesText(from ?? "", to ?? "")
  return (
    <Pressable
      role="button"
      disabled={!isUpcoming}
      onPress={handlePressClient}
      style={({ pressed }) => [styles.row, pressed && styles.pressed]}
    >
      <ClientAvatar
        name={name}
        avatarColor={avatarColor}
        isLocationVerified={client.location_verified ?? false}
        hasPin
      />
      <View style={styles.texts}>
        <Text style={styles.name} numberOfLines={2}>
          {name}
        </Text>
        <View style={styles.status}>
          <View style={[styles.dot, { backgroundColor: states[state].dot }]} />
          <Text tx={states[state].tx} style={[styles.small, { color: states[state].text }]} />
          {!!times && (
            <View style={styles.pill}>
              <Text style={styles.small}>{times}</Text>
            </View>
          )}
        </View>
        <ClientPlace client={client} showNearByClients={showNearByClients} />
      </View>
      {isUpcoming && <Icon name="chevron-forward" size={22} color={color.grayChateau} />}
      {isCompleted && <Icon name="checkmark-circle" size={22} color={color.success} />}
    </Pressable>
  )
}

const styles = StyleSheet.create({
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: 14,
    minHeight: 68,
    marginHorizontal: 12,
    marginBottom: 8,
    paddingHorizontal: 12,
    paddingVertical: 10,
    borderRadius: 12,
    backgroundColor: color.greyBackground,
  },
  pressed: { backgroundColor: color.line },
  texts: { flex: 1, gap: 2 },
  name: { fontSize: 15, lineHeight: 21 },
  status: { flexDirection: "row", flexWrap: "wrap", alignItems: "center", columnGap: 8, rowGap: 4 },
  dot: { width: 8, height: 8, borderRadius: 4 },
  small: { fontSize: 12, lineHeight: 18, color: color.palette.grey_500 },
  pill: { paddingHorizontal: 8, borderRadius: 9, backgroundColor: color.light },
})

import { memo } from "react"
import { TickRow } from "../../components/tick-row"
import type { RootStore } from "../../models"
import { color } from "../../theme"
import { distanceText } from "../search-screen/texts"

type Client = RootStore["calendarStore"]["allClients"][number]
type MultiSelectedClientProps = {
  client: Client
  showNearByClients: boolean
  onPress: (clientId: string) => void
}

/** A client who can be put on the calendar. */
export const MultiSelectedClient = memo(function MultiSelectedClient({
  client: { client_id, distance, isSelected = false, name },
  showNearByClients,
  onPress,
}: MultiSelectedClientProps) {
  return (
    <TickRow
      text={name ?? ""}
      note={showNearByClients ? distanceText(distance) : undefined}
      isTicked={isSelected}
      tint={color.azureRadiance}
      onPress={() => onPress(client_id)}
    />
  )
})

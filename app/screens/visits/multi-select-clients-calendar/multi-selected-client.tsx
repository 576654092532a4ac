import { memo } from "react"
import { ClientPlace } from "../../../components/client-place"
import { TickRow } from "../../../components/tick-row"
import type { RootStore } from "../../../models"
import { color } from "../../../theme"

type Client = RootStore["calendarStore"]["allClients"][number]
type MultiSelectedClientProps = {
  client: Client
  showNearByClients: boolean
  onPress: (clientId: string) => void
}

/** A client who can be added to the calendar. */
export const MultiSelectedClient = memo(function MultiSelectedClient({
  client,
  showNearByClients,
  onPress,
}: MultiSelectedClientProps) {
  const { client_id, isSelected = false, name } = client
  return (
    <TickRow
      text={name ?? ""}
      note={<ClientPlace client={client} showNearByClients={showNearByClients} />}
      isTicked={isSelected}
      tint={color.azureRadiance}
      onPress={() => onPress(client_id)}
    />
  )
})

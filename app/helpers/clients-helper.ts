import type { RecordOf, ValuesOf } from "../database/engine/types"
import { database, storeReceived } from "../database/records"
import { turns } from "../platform/background-task"
import type { Coordinates } from "../platform/location/types"
import type { Client } from "../services/api/models/clients"
import { ifInsideGeofencing } from "../utils/location"

/** What the rows of all lists show of a client. */
export const inRows = [
  "client_id",
  "name",
  "latitude",
  "longitude",
  "distance",
  "location_verified",
  "formatted_address",
  "city",
  "client_code",
] as const
export type ClientRow = Pick<RecordOf<"Client">, (typeof inRows)[number]>

/** So few clients are measured in a moment, also on a slow phone. */
const measuredAtOnce = 50

/** Where a stored client is. One without a position is at no measurable distance. */
export const positionOf = ({ latitude, longitude }: Pick<RecordOf<"Client">, "latitude" | "longitude">) => ({
  latitude: latitude ?? Number.NaN,
  longitude: longitude ?? Number.NaN,
})

/** What the phone calls otherwise than the back office's answer, or leaves empty. */
const renamed = (client: Client) => ({
  client_id: client.id,
  description: "",
  status: "",
  latitude: client.lat || 0,
  longitude: client.lng || 0,
  formatted_address: client.formattedAddress,
  location_verified: client.locationVerified,
  profile_pic: client.profilePicture,
  assigned_to: client.assignedTo,
  cell_phone: client.cellPhone,
  phone: client.phoneNumber,
  client_code: client.clientCode,
  contact_name: client.contactName,
  contact_title: client.contactTitle,
  created_at: client.createdAt,
  updated_at: client.updatedAt,
  last_location_update: client.lastLocationUpdate,
})

/**
 * A received client in the form in which the phone keeps him: the database takes the fields that it knows. Without
 * those that only some pulls bring; what isn't given stays as it is stored.
 */
export const storedClient = (client: Client): ValuesOf<"Client"> => ({
  ...client,
  specialities: undefined,
  toBeDeleted: undefined,
  ...renamed(client),
})

/** With what only the pulls of the client list bring. The received object itself: there can be very many of them. */
export const pulledClient = (client: Client): ValuesOf<"Client"> => Object.assign(client, renamed(client))

/** Where every pull of clients ends. Holds no state: make one where you need it. */
export class ClientsHelper {
  /** Stores the clients, with all that hangs on them. One who can't be stored keeps no other away. */
  createOrUpdateClients(clients: readonly ValuesOf<"Client">[]) {
    return storeReceived("Client", clients)
  }

  /** Measures anew how far each client is from here, in metres. */
  async updateDistances(here: Coordinates) {
    const turn = turns()
    let last: string | undefined = ""
    while (last !== undefined) {
      last = this.measureAfter(last, here, turn.isOver)
      await turn.next()
    }
  }

  /**
   * As many as there is time for, in one transaction: each one costs the phone a write to its disk. Answers the last,
   * from whom to go on, or nothing at the end.
   */
  private measureAfter(clientId: string, here: Coordinates, isTimeOver: () => boolean) {
    return database().writeReceived(() => {
      let last: string | undefined = clientId
      do last = this.measureSome(last, here)
      while (last !== undefined && !isTimeOver())
      return last
    })
  }

  private measureSome(clientId: string, here: Coordinates) {
    const db = database()
    const clients = db
      .select(
        "Client",
        ["client_id", "latitude", "longitude", "distance"],
        "client_id > $0 AND disabled != true SORT(client_id ASC) LIMIT($1)",
        clientId,
        measuredAtOnce,
      )
      .slice()
    const moved = clients.flatMap(({ client_id, distance: before, ...place }) => {
      const { distance } = ifInsideGeofencing(positionOf(place), here, 0)
      return distance === before ? [] : { client_id, distance }
    })
    db.saveAll("Client", moved)
    return clients.length < measuredAtOnce ? undefined : clients.at(-1)?.client_id
  }
}

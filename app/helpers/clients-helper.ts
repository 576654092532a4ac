import type { ValuesOf } from "../database/engine/types"
import { written } from "../database/records"
import type { Client } from "../services/api/models/clients"

/**
 * A received client in the form in which the phone keeps him: the database takes the fields that it knows. Without
 * those that only some pulls bring; what isn't given stays as it is stored.
 */
export const storedClient = ({ specialities, toBeDeleted, ...client }: Client): ValuesOf<"Client"> => ({
  ...client,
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

/** Where every pull of clients ends. Holds no state: make one where you need it. */
export class ClientsHelper {
  /** Stores the clients, with all that hangs on them, in one transaction. */
  createOrUpdateClients(clients: readonly ValuesOf<"Client">[]) {
    return written((db) => db.saveAll("Client", clients))
  }
}

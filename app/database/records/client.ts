import { recordClass } from "./record-class"

const StoredClient = recordClass("Client", {
  filled: {
    name: "",
    formatted_address: "",
    profile_pic: "",
    logo: "",
    website: "",
    email: "",
    comment: "",
    status: "",
    cell_phone: "",
    city: "",
    client_code: "",
    contact_name: "",
    contact_title: "",
    country: "",
    phone: "",
    state: "",
    zip: "",
    created_at: "",
    updated_at: "",
    last_location_update: "",
    tax_number: "",
    sv_priceList: "",
    latitude: 0,
    longitude: 0,
    distance: 0,
    disabled: false,
    location_verified: false,
    tags: [],
    assigned_to: [],
    lines: [],
    job_category: [],
    availability_msl: [],
    assigned_products: [],
  },
  ignored: ["description", "specialities"],
})

/**
 * A client. Call `get()` before `updateRealm()`: fields that weren't given are empty here, and would
 * overwrite the stored values. To change single fields, `_updateRealm` is enough.
 */
export class ClientCollection extends StoredClient {
  // These aren't read from the database: screens get the same values for every client.
  description = ""
  radius = ""
  price_tag = ""
  parent_client_id = ""
  geofence_on_start = -1
  geofence_on_end = -1
  target_visit = 0
}

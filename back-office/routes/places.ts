/*
 * Turns a map point into a street address and serves the map's style. The address is put together
 * from the seeded districts and `streetAt`, in Arabic or English as the query asks.
 */
import type { Call, Route } from "../call"
import { districts } from "../seed/clients"
import { streetAt, townMap } from "../town"

export const placeRoutes: Route[] = [
  ["GET /geocode/json", address, { open: true }],
  ["GET /map/style.json", townMap, { open: true }],
]

/** The address of a point, in the form of a geocoding service. Its district is the nearest one. */
function address({ query }: Call) {
  // A missing `latlng` gives the point 0, 0.
  const [latitude = 0, longitude = 0] = (query.latlng ?? "").split(",").map(Number)
  const distance = ([, , lat, lng]: (typeof districts)[number]) => Math.hypot(lat - latitude, lng - longitude)
  // Sorts a copy, because other modules can read the same `districts`.
  const [nearest = districts[0]] = [...districts].sort((one, other) => distance(one) - distance(other))
  // Distances are in degrees. Written as "not below 1", the test also turns away a `latlng` that
  // isn't numeric, whose distance is NaN.
  if (!(distance(nearest) < 1)) return { status: "ZERO_RESULTS", results: [] }

  const isArabic = query.language === "ar"
  const [english, arabic] = nearest
  const [street, localStreet] = streetAt(latitude, longitude)
  const parts = isArabic
    ? { route: localStreet, locality: "عمان", administrative_area_level_1: arabic, country: "الأردن" }
    : {
        route: street,
        locality: "Amman",
        administrative_area_level_1: english,
        country: "Jordan",
      }
  return {
    status: "OK",
    results: [
      {
        formatted_address: [parts.route, parts.administrative_area_level_1, parts.locality].join(
          isArabic ? "، " : ", ",
        ),
        address_components: Object.entries(parts).map(([type, name]) => ({
          long_name: name,
          short_name: name,
          types: [type],
        })),
      },
    ],
  }
}

import type { ProviderState } from "../../platform/location/types"

/** Whether positions can be trusted, and if not, why. */
export type LocationState =
  | "LOCATION_ON"
  | "LOCATION_OFF"
  | "INAPPUSE"
  | "PERMISSION"
  | "PRECISE_LOCATION"
  | "TIME_MANIPULATION"
  | "MOCKED"
  | "HIGH_ACCURACY"

/** The location permission that the company requires of its representatives. */
export type RequiredPermission = "always_allow" | "while_using"

const [denied, always, whileInUse] = [2, 3, 4]

export const locationState = (
  { enabled, gps, network, status, accuracyAuthorization }: ProviderState,
  required: RequiredPermission,
  isClockAutomatic: boolean,
): LocationState => {
  const isAllowed = status === always || (status === whileInUse && required === "while_using")
  // A phone may report the location service as off while one of its providers still answers.
  if (!enabled) return isAllowed && (gps || network) ? "LOCATION_ON" : "LOCATION_OFF"
  // Checked before the others: with a clock set by hand, a visit could get any date.
  if (!isClockAutomatic) return "TIME_MANIPULATION"
  if (accuracyAuthorization > 0) return "PRECISE_LOCATION"
  if (status === denied) return "PERMISSION"
  return status === whileInUse && !isAllowed ? "INAPPUSE" : "LOCATION_ON"
}

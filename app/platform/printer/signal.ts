/** The class of a printer's signal, from dBm: high, medium, low, unusable; "K" when it isn't known. */
export const rssiToString = (rssi: unknown) => {
  if (typeof rssi !== "number" || Number.isNaN(rssi)) return "K"
  return rssi >= -50 ? "H" : rssi >= -75 ? "M" : rssi >= -85 ? "L" : "U"
}

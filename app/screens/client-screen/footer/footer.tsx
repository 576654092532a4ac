/** What the end of a visit tells the back office about the circumstances. */
export type FooterProps = {
  isConnected: boolean
  isGeofencingEnabled: boolean
  /** Of the company's geofences, in metres. */
  radius: number
  /** The selected client's place is verified. */
  location_verified: boolean
  /** The phone is inside the client's geofence. */
  gettingGeofenceState: boolean
}

/** The bar that ends a visit is still to come. */
export const Footer = (_props: FooterProps) => null

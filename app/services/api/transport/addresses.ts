/** Calls write it where an address names the signed-in representative; the transport fills it in. */
export const CURRENT_USER_ID = "CURRENT_USER_ID"

import { secrets } from "../platform/secrets"

const key = "account.password"

/**
 * The password of the signed-in representative, with which the device-sync token is renewed. It lives in protected
 * storage only, never in the database file.
 */
export const keptPassword = {
  read: () => secrets.read(key),
  write: (password: string) => secrets.write(key, password),
  remove: () => secrets.remove(key),
}

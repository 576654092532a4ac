import type { RecordOf, ValuesOf } from "../engine/types"
import { type PermissionFlag, permissionFlags } from "../permission-flags"
import { permissionsSchema } from "../schemas/account"

type Flags = { readonly [Flag in PermissionFlag]?: boolean | null }
type StoredFlags = Omit<ValuesOf<"Permissions">, "_id">

const flagNames = Object.keys(permissionFlags) as PermissionFlag[]

/**
 * The stored form of a representative's permissions, made from the application's names or from a stored
 * record. A permission that isn't given takes its default, whatever was stored before.
 */
export const storedPermissions = (_id: string, flags: Flags | StoredFlags): ValuesOf<"Permissions"> => {
  const given: Readonly<Record<string, boolean | null | undefined>> = flags
  return {
    _id,
    ...Object.fromEntries(
      flagNames.map((name) => {
        const flag = permissionFlags[name]
        return [flag, given[name] ?? given[flag] ?? permissionsSchema.fields[flag].default]
      }),
    ),
  }
}

/**
 * The permissions under the application's names. `repCanEditProductPrice` is missing: the sales stores read
 * this permission from the record itself.
 */
export const permissionsView = (stored: RecordOf<"Permissions"> | null | undefined): Flags =>
  stored
    ? Object.fromEntries(
        flagNames
          .filter((name) => name !== "repCanEditProductPrice")
          .map((name) => [name, stored[permissionFlags[name]]]),
      )
    : {}

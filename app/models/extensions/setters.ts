/**
 * Actions that each set one property:
 *
 *   .actions((self) => setters(self, { updateSetup: "setup" }))
 */
export const setters = <Store extends object, const Table extends Readonly<Record<string, keyof Store>>>(
  self: Store,
  table: Table,
) =>
  Object.fromEntries(
    Object.entries(table).map(([action, property]) => [
      action,
      (value: unknown) => void Reflect.set(self, property, value),
    ]),
  ) as { readonly [Action in keyof Table]: (value: Store[Table[Action]]) => void }

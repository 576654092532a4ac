/** Makes a thing for each key when it is first asked for, and keeps it. */
export const madeOnce = <Key, Thing>(make: (key: Key) => Thing) => {
  const made = new Map<Key, Thing>()
  return (key: Key) => {
    const kept = made.get(key)
    if (kept !== undefined) return kept
    const thing = make(key)
    made.set(key, thing)
    return thing
  }
}

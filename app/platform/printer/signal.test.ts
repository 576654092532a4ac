import { rssiToString } from "./signal"

test.each([
  [-50, "H"],
  [-75, "M"],
  [-85, "L"],
  [-86, "U"],
  [undefined, "K"],
])("a signal of %s dBm is of class %s", (rssi, name) => expect(rssiToString(rssi)).toBe(name))

import { DeviceEventEmitter, NativeModules } from "react-native"
import { Connection } from "./connection"

// Android's socket ignores `close` until it has opened.
const sockets = new Map<number, "opening" | "open" | "closed">()
Object.assign(NativeModules.WebSocketModule, {
  connect: (...[, , , id]: [string, unknown, unknown, number]) => sockets.set(id, "opening"),
  close: (...[, , id]: [number, string, number]) => sockets.get(id) === "open" && sockets.set(id, "closed"),
})
// biome-ignore lint/suspicious/noReactNativeDeepImports: a phone's start makes it global, a test's doesn't
const { default: WebSocket } = require("react-native/Libraries/WebSocket/WebSocket")
Object.defineProperty(globalThis, "WebSocket", { value: WebSocket })

test("a connection that was given up, and opens all the same, is closed and serves nobody", async () => {
  const connection = new Connection("wss://sync.example")
  connection.close()
  await expect(connection.opened).rejects.toThrow("can't be reached")
  const [id] = sockets.keys()
  sockets.set(id!, "open")
  DeviceEventEmitter.emit("websocketOpen", { id, protocol: "" })
  expect([connection.isOpen, sockets.get(id!)]).toEqual([false, "closed"])
})

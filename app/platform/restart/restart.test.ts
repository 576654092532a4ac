import { reloadAppAsync } from "expo"
import { reloadAsync } from "expo-updates"
import { BluetoothManager } from "../printer"
import { updates } from "../updates"
import { restartApp } from "."

const mockHappened: string[] = []
let mockClose = async () => {}
jest.mock("expo", () => ({ ...jest.requireActual("expo"), reloadAppAsync: jest.fn() }))
jest.mock("expo-updates", () => ({ fetchUpdateAsync: async () => {}, reloadAsync: jest.fn() }))
jest.mock("../printer/radio", () => ({
  radio: {
    connect: async () => ({
      isOpen: async () => true,
      close() {
        mockHappened.push("printer closed")
        return mockClose()
      },
    }),
  },
}))

test.each([
  { title: "a restart", restart: restartApp, reload: reloadAppAsync },
  { title: "an update", restart: updates.install, reload: reloadAsync },
])("$title lets the printer go before, and doesn't wait for one that hangs", async ({ restart, reload }) => {
  jest.mocked(reload).mockImplementation(async () => void mockHappened.push("restarted"))
  for (const close of [async () => {}, () => new Promise<void>(() => {})]) {
    mockHappened.length = 0
    mockClose = close
    await BluetoothManager.connect("printer")
    await restart()
    expect(mockHappened).toEqual(["printer closed", "restarted"])
  }
})

import { BluetoothManager, PrinterUnreachableError } from "../../platform/printer"
import { BluetoothMangerModel } from "./bluetooth-manger"

const mockConnected: string[] = []
/** A printer without paper: printing hangs, and fails only when the test calls `fail`. */
const mockEmpty = { write: jest.fn(), fail: () => {} }
jest.mock("../../platform/printer/picture", () => ({}))
jest.mock("../../platform/printer/radio", () => ({
  radio: {
    async connect(address: string) {
      mockConnected.push(address)
      let isOpen = true
      return {
        write: address === "empty" ? mockEmpty.write : async () => {},
        isOpen: async () => isOpen,
        async close() {
          isOpen = false
        },
      }
    },
  },
}))

test("a printer that fails after another one was chosen leaves that one connected and chosen", async () => {
  const printer = BluetoothMangerModel.create()
  const choose = async (address: string) => {
    await BluetoothManager.connect(address)
    printer.updateActiveDevicesAddress(address)
    printer.setupActivePrintModule()
  }
  await choose("empty")
  const begun = new Promise<void>((resolve) => {
    mockEmpty.write.mockImplementation(() => {
      resolve()
      return new Promise((_, reject) => {
        mockEmpty.fail = () => reject(new Error("Closed"))
      })
    })
  })
  const hanging = printer.printPictures([])
  await begun

  await choose("ready")
  mockEmpty.fail()
  await expect(hanging).rejects.toThrow(PrinterUnreachableError)
  expect(printer.activeDevicesAddress).toBe("ready")
  await printer.printPictures([])
  expect(mockConnected).toEqual(["empty", "ready"])
})

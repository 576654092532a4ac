import { types } from "mobx-state-tree"
import { OtherHelper } from "../../helpers/other-helper"
import {
  canPrintReceipts,
  getPrinterModule,
  type PrinterModule,
  PrinterUnreachableError,
} from "../../platform/printer"
import { reporting } from "../../utils"
import { setters } from "../extensions/setters"
import { storeModel } from "../store-model"

const bluetoothStatus = types.enumeration("BluetoothStatus", ["idle", "sending", "error"])

/** The one printer that this phone prints on, and whether something is being sent to it. */
export const BluetoothMangerModel = storeModel("BluetoothManger")
  .props({ bluetoothStatus: types.optional(bluetoothStatus, "idle") })
  .volatile(() => ({
    /** Empty when there is no printer. */
    activeDevicesAddress: "",
    activePrinterModule: {} as Partial<PrinterModule>,
  }))
  .views((self) => ({
    /** Whether a printer is chosen. Printing connects to it if necessary. */
    get isConnected() {
      return self.activeDevicesAddress !== ""
    },
    get isSending() {
      return self.bluetoothStatus === "sending"
    },
  }))
  .actions((self) =>
    setters(self, {
      setBluetoothStatus: "bluetoothStatus",
      updateActiveDevicesAddress: "activeDevicesAddress",
      updateActivePrinter: "activePrinterModule",
    }),
  )
  .actions((self) => ({
    setupActivePrintModule() {
      self.updateActivePrinter(getPrinterModule(self.activeDevicesAddress))
    },
  }))
  .actions((self) => {
    return {
      /** Prints pictures below each other. Completes when they are on paper. */
      async printPictures(pictures: readonly string[]) {
        const address = self.activeDevicesAddress
        try {
          await self.activePrinterModule.printInvoice?.(...pictures)
        } catch (error) {
          // Without a printer, the next print button opens the screen where one is connected. Keep another printer that
          // was chosen meanwhile.
          if (error instanceof PrinterUnreachableError && self.activeDevicesAddress === address)
            self.updateActiveDevicesAddress("")
          throw error
        }
      },

      async testPrinter() {
        self.setBluetoothStatus("sending")
        try {
          self.setupActivePrintModule()
          await self.activePrinterModule.printerTest?.(self.rootStore.settingsStore.salesSetting.logo)
        } finally {
          self.setBluetoothStatus("idle")
        }
      },

      /** Remembers the printer for later runs. */
      addPrinter: (address: string) =>
        reporting("keeping the printer", () => OtherHelper.setPrinterAddress(address)),

      /** Takes over the printer of an earlier run, if there is one. */
      getPrinter: () =>
        reporting("keeping the printer", async () => {
          const { printerAddress } = await OtherHelper.getPrinterAddress()
          if (!printerAddress) return
          self.updateActiveDevicesAddress(printerAddress)
          self.setupActivePrintModule()
        }),

      deletePrinter() {
        self.updateActiveDevicesAddress("")
        return reporting("keeping the printer", () => OtherHelper.setPrinterAddress(null))
      },
    }
  })
  .actions((self) => ({
    afterCreate() {
      if (canPrintReceipts) void self.getPrinter()
    },
  }))

import type { Database, ValuesOf } from "../database/engine/types"
import { written } from "../database/records"
import { remembered } from "../database/remembered"

const stored = () => remembered("Others", "others")
/** Keeps something for this phone, beside what is there. */
export const changeOthers = (values: Omit<ValuesOf<"Others">, "id">) =>
  written((db) => db.save("Others", { ...values, id: "others" }))

/** The next visit has a phone call of its own. Part of a transaction. */
export const forgetCall = (db: Database) => db.updateAll("Others", { startCall: null, endCall: null })

/** What belongs to this phone, whoever is signed in. On a new phone everything has its default. */
export const OtherHelper = {
  /** The phone call made in the running visit, in milliseconds as text. */
  async getStartEndCall() {
    return { call_start_time: stored()?.startCall ?? null, call_end_time: stored()?.endCall ?? null }
  },
  setStartCall: (startCall: string) => changeOthers({ startCall }),
  setEndCall: (endCall: string) => changeOthers({ endCall }),
  resetStartEndCall: () => written(forgetCall),

  /** Whether the person has been led through the first steps. */
  async getSetupStatus() {
    return stored()?.setup ?? false
  },
  async setSetupStatus(setup: boolean) {
    await changeOthers({ setup })
    return OtherHelper.getSetupStatus()
  },

  async getPrinterAddress() {
    return { printerAddress: stored()?.printerAddress ?? null }
  },
  setPrinterAddress: (printerAddress: string | null) => changeOthers({ printerAddress }),
}

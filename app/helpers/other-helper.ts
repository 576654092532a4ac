import type { Database, ValuesOf } from "../database/engine/types"
import { written } from "../database/records"
import { remembered } from "../database/remembered"

const stored = () => remembered("Others", "others")
/** Changes these values of the phone's own record. The others stay. */
export const changeOthers = (values: Omit<ValuesOf<"Others">, "id">) =>
  written((db) => db.save("Others", { ...values, id: "others" }))

/** Forgets the times of the phone call, which belong to a single visit. Part of a transaction. */
export const forgetCall = (db: Database) => db.updateAll("Others", { startCall: null, endCall: null })

/**
 * The phone's own settings and state, whichever account is signed in. On a new phone all have their defaults.
 */
export const OtherHelper = {
  /** The phone call made in the running visit, in milliseconds as text. */
  async getStartEndCall() {
    return { call_start_time: stored()?.startCall ?? null, call_end_time: stored()?.endCall ?? null }
  },
  setStartCall: (startCall: string) => changeOthers({ startCall }),
  setEndCall: (endCall: string) => changeOthers({ endCall }),
  resetStartEndCall: () => written(forgetCall),

  /** Whether the representative has been through the setup screen. */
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

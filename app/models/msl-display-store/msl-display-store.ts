import { types } from "mobx-state-tree"
import { keepOpenWork } from "../../helpers/open-work"
import { SavedAvailabilityMslHelper } from "../../helpers/saved-availability-msl-helper"
import { translate } from "../../i18n"
import { reporting } from "../../utils/failures"
import { typedAmount } from "../../utils/money"
import { showToast } from "../../utils/toast"
import { keptRows } from "../extensions/kept-rows"
import { setters } from "../extensions/setters"
import { mslStoreModel } from "../msl-store-model"
import type { Open } from "../store-model"

const kinds = {
  SECONDARY: {
    list: "secondaryDisplays",
    count: "secondary_count",
    activity: { type: "secondary", path: "activity-secondary-display", method: "patch" },
  },
  CHECKOUT: {
    list: "checkOutDisplays",
    count: "checkout_count",
    activity: { type: "checkout", path: "activity-checkout-display", method: "patch" },
  },
} as const
export type DisplayKind = keyof typeof kinds

/** A must-stock list with its number of displays at the client, as it was typed, in the field of its kind. */
type Display = { readonly _id: string; readonly name: string } & {
  readonly [Kind in DisplayKind as (typeof kinds)[Kind]["count"]]?: string
}

/** The displays of a shop beside its shelves: secondary ones, and those at the checkout. */
export const MslDisplayModel = mslStoreModel("MslDisplayStore")
  .props({
    checkOutDisplays: types.frozen<readonly Display[]>([]),
    secondaryDisplays: types.frozen<readonly Display[]>([]),
  })
  .views((self) => ({
    /** The rows of a kind, each with its count. */
    rowsOf: (kind: DisplayKind) =>
      self[kinds[kind].list].map((row) => ({ ...row, count: row[kinds[kind].count] ?? "" })),
  }))
  .actions((self) =>
    setters(self, {
      updateCheckOutDisplays: "checkOutDisplays",
      updateSecondaryDisplays: "secondaryDisplays",
    }),
  )
  .actions((self) => {
    const lists = new SavedAvailabilityMslHelper()
    let secondary: ReturnType<typeof keptRows<Display>>
    let checkout: ReturnType<typeof keptRows<Display>>
    const readSecondary = async (mslId?: string) => secondary.filled(await lists.getSecondaryDisplays(mslId))
    const readCheckout = async (mslId?: string) => checkout.filled(await lists.getCheckoutDisplays(mslId))
    const showing = (work: () => Promise<void>) =>
      reporting("reading the displays", () => self.following(work))

    const updateInputsValue = (text: string, id: string, kind: DisplayKind) => {
      const { list, count } = kinds[kind]
      self[list] = self[list].map((row) => (row._id === id ? { ...row, [count]: text } : row))
    }

    /** Formats a typed count as a number. One that can't be read is emptied, with a message. */
    const validateInputValue = (text: string, id: string, kind: DisplayKind) => {
      const amount = typedAmount(text)
      if (amount === undefined)
        showToast(translate("shelfShareScreen.valueShouldBeLargerThanZero"), null, 1500, "warning")
      updateInputsValue(amount ?? "", id, kind)
      return amount !== undefined
    }

    const submit = (kind: DisplayKind) => {
      const { activity, count, list } = kinds[kind]
      const products_available = self
        .rowsOf(kind)
        .filter((row) => row.count !== "")
        .map((row) => ({ msl_id: row._id, [count]: Number(row.count) }))
      return self.recordMslActivity({
        ...activity,
        content: { products_available },
        alongside: (db) => keepOpenWork(db, { [list]: undefined }),
      })
    }

    return {
      afterCreate() {
        secondary = keptRows(self, "secondaryDisplays", () => self.secondaryDisplays)
        checkout = keptRows(self, "checkOutDisplays", () => self.checkOutDisplays)
      },
      forgetRows(kind: DisplayKind) {
        const kept = kind === "SECONDARY" ? secondary : checkout
        kept.forget()
        self[kinds[kind].list] = []
      },

      updateInputsValue,
      validateInputValue,

      /** Whether all counts can be read. */
      validateAll: (kind: DisplayKind) =>
        self
          .rowsOf(kind)
          .map((row) => validateInputValue(row.count, row._id, kind))
          .every(Boolean),

      getSecondaryDisplays: () => showing(async () => self.updateSecondaryDisplays(await readSecondary())),
      getCheckoutDisplays: () => showing(async () => self.updateCheckOutDisplays(await readCheckout())),

      async getSecondaryDisplaysForJobs(mslId: string, open: Open) {
        self.openForJob(await readSecondary(mslId), self.updateSecondaryDisplays, open)
      },
      async getCheckoutDisplaysForJobs(mslId: string, open: Open) {
        self.openForJob(await readCheckout(mslId), self.updateCheckOutDisplays, open)
      },

      submitSecondaryDisplays: () => submit("SECONDARY"),
      submitCheckoutDisplays: () => submit("CHECKOUT"),
    }
  })

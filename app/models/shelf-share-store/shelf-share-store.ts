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

/** How much of a shelf the products of a list take up. Lengths are kept as they were typed. */
export type ShelfShare = Awaited<ReturnType<SavedAvailabilityMslHelper["getShelfShares"]>>[number]

const kinds = {
  SHELF_SHARE_LENGTH: {
    field: "shelf_share_length",
    refusal: "shelfShareScreen.valueShouldBeLargerThanZero",
  },
  TOTAL_SHELF_SHARE_LENGTH: {
    field: "shelf_share_total_length",
    refusal: "shelfShareScreen.valueShouldBeZeroOrPosativeNumber",
  },
} as const
type Kind = keyof typeof kinds

/** A length may not be formatted yet: the application can end before the representative leaves its field. */
const lengthOf = (text: string) => Number(typedAmount(text))

/** The share is never longer than the total, and without a total there is no share. */
const fitted = (row: ShelfShare, changed: Kind): ShelfShare => {
  const { shelf_share_length: part, shelf_share_total_length: whole } = row
  if (part === "" || (whole !== "" && lengthOf(part) <= lengthOf(whole))) return row
  // After a change of the total, only the representative can tell the new share.
  return { ...row, shelf_share_length: changed === "SHELF_SHARE_LENGTH" ? whole : "" }
}

export const ShelfShareModel = mslStoreModel("ShelfShareStore")
  .props({ shelfShares: types.frozen<readonly ShelfShare[]>([]) })
  .views((self) => ({
    /** The rows that have a length, in the form in which they are sent. */
    get measured() {
      return self.shelfShares
        .filter(({ shelf_share_length }) => shelf_share_length !== "")
        .map((row) => ({
          msl_id: row._id,
          total_msl_length: Number(row.shelf_share_total_length),
          msl_length: Number(row.shelf_share_length),
        }))
    },
  }))
  .actions((self) => setters(self, { updateShelfShares: "shelfShares" }))
  .actions((self) => {
    const lists = new SavedAvailabilityMslHelper()
    let kept: ReturnType<typeof keptRows<ShelfShare>>
    const read = async (mslId?: string) => kept.filled(await lists.getShelfShares(mslId))
    const change = (id: string, changed: (row: ShelfShare) => ShelfShare) =>
      self.updateShelfShares(self.shelfShares.map((row) => (row._id === id ? changed(row) : row)))

    /**
     * Formats a typed length as a number, once its field is left: before that, "1" may be the beginning of "120". One
     * that can't be read is emptied, with a message.
     */
    const validateInputValue = (text: string, id: string, kind: Kind) => {
      const { field, refusal } = kinds[kind]
      const amount = typedAmount(text)
      if (amount === undefined) showToast(translate(refusal), null, 3000, "warning")
      change(id, (row) => fitted({ ...row, [field]: amount ?? "" }, kind))
      return amount !== undefined
    }

    return {
      afterCreate() {
        kept = keptRows(self, "shelfShares", () => self.shelfShares)
      },
      forgetRows() {
        kept.forget()
        self.shelfShares = []
      },

      validateInputValue,

      /** Whether all lengths can be read. Some aren't formatted yet if the application ended before that. */
      validateAll() {
        // Format all of them first: each length is compared with its total.
        const read = (text: string) => typedAmount(text) ?? text
        const rows = self.shelfShares.map((row) => ({
          ...row,
          shelf_share_length: read(row.shelf_share_length),
          shelf_share_total_length: read(row.shelf_share_total_length),
        }))
        self.updateShelfShares(rows)
        return rows
          .flatMap((row) => [
            validateInputValue(row.shelf_share_length, row._id, "SHELF_SHARE_LENGTH"),
            validateInputValue(row.shelf_share_total_length, row._id, "TOTAL_SHELF_SHARE_LENGTH"),
          ])
          .every(Boolean)
      },

      getShelfShares: () =>
        reporting("reading the shelf shares", () =>
          self.following(async () => self.updateShelfShares(await read())),
        ),

      async getShelfSharesToJobs(mslId: string, open: Open) {
        self.openForJob(await read(mslId), self.updateShelfShares, open)
      },

      updateInputsValue(text: string, id: string, kind: Kind) {
        change(id, (row) => ({ ...row, [kinds[kind].field]: text }))
      },

      submitShelfShares: () =>
        self.recordMslActivity({
          type: "self_share",
          path: "activity-shelfshare",
          method: "patch",
          content: { products_available: self.measured },
          alongside: (db) => keepOpenWork(db, { shelfShares: undefined }),
        }),
    }
  })

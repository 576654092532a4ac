import { useLayoutEffect, useRef, useState } from "react"
import { useStores } from "../../../models"
import type { Task } from "../../../models/sales-store/sales-state"
import { canAddUnits } from "../../../sales/limits"
import { readNumber, showFailure } from "../../../utils"
import { oneByOne } from "../../../utils/one-by-one"

/** A quantity that is being typed, with the index of its line. */
type TypedQuantity = { readonly index: number; readonly text: string }

/**
 * The user's changes to the basket. They run one after another, each on the document that was open when it
 * was made. A typed quantity is stored before any other change, also while the keyboard stays open.
 */
export const useBasketEdits = () => {
  const { salesStore } = useStores()
  const [editCount, setEditCount] = useState(0)
  const typed = useRef<TypedQuantity & { readonly task: Task }>(undefined)

  const [edits] = useState(() => {
    const inTurn = oneByOne()
    const takeTyped = async () => {
      if (!typed.current) return
      const { index, text, task } = typed.current
      typed.current = undefined
      const line = (await salesStore.linesOf(task))[index]
      if (!line || !text) return
      const read = readNumber(text)
      // An invalid text stays in its field, where the user sees why nothing can be sent.
      if (Number.isNaN(read)) return
      const quantity = read > 0 ? read : 1
      if (quantity === Number(line.qty.toFixed(3))) return
      if (canAddUnits(line, quantity, task.isFromVan))
        await salesStore.assignBasketQuantity(index, quantity, false, task)
    }

    /** Returns whether the change succeeded. If not, the reason was shown. */
    const edit = async (change?: () => Promise<unknown>) => {
      setEditCount((running) => running + 1)
      try {
        await inTurn(async () => {
          await takeTyped()
          await change?.()
        })
        return true
      } catch (error) {
        showFailure(error)
        return false
      } finally {
        setEditCount((running) => running - 1)
      }
    }
    /**
     * Returns the change, to be run after a confirmation. It finds its line by the index, so it does nothing
     * if the number of lines has changed since the press.
     */
    const editLine = (change: (task: Task) => Promise<unknown>) => {
      const { invoice, task } = salesStore
      const count = invoice[task.lines].length
      return () => void edit(async () => (await salesStore.linesOf(task)).length === count && change(task))
    }

    return {
      edit,
      type(quantity: TypedQuantity) {
        typed.current = { ...quantity, task: salesStore.task }
      },
      endTyping: () => void edit(),
      /** Deletes a line with less than one unit, but only if the user has confirmed that. */
      updateVariantQty: (index: number, step: 1 | -1, mayDelete: boolean) =>
        editLine(async (task) => {
          const line = (await salesStore.linesOf(task))[index]
          if (!line) return
          // Earlier presses may have left only one unit, or the typed quantity may be all that the van has.
          const quantity = line.qty + step
          if ((quantity >= 1 || mayDelete) && canAddUnits(line, quantity, task.isFromVan))
            await salesStore.updateBasketQuantity(index, step, false, task)
        }),
      deleteBasketLine: (index: number) => editLine((task) => salesStore.deleteBasketLine(index, task))(),
    }
  })
  // A field that is unmounted gets no blur event, so the typed quantity is stored here.
  useLayoutEffect(() => edits.endTyping, [edits])
  return { edits, isEditing: editCount > 0 }
}
export type BasketEdits = ReturnType<typeof useBasketEdits>["edits"]

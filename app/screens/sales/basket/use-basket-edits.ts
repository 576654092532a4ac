import { useLayoutEffect, useRef, useState } from "react"
import { useStores } from "../../../models"
import type { Task } from "../../../models/sales-store/sales-state"
import { canAddUnits } from "../../../sales/limits"
import { readNumber, showFailure } from "../../../utils"
import { oneByOne } from "../../../utils/one-by-one"

/** A quantity that is being typed, with the place of its line. */
type TypedQuantity = { readonly index: number; readonly text: string }

/**
 * The changes that a person makes to the basket. They wait for each other, so that three quick taps are three more. What is
 * being typed counts as soon as anything else is done, also where the keyboard stays open. Each is for the document of its
 * moment: by the time when its turn comes, one may have gone on to the invoice that the return belongs to.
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
      // It stays in its field, where the person sees why nothing can be sent.
      if (Number.isNaN(read)) return
      const quantity = read > 0 ? read : 1
      if (quantity === Number(line.qty.toFixed(3))) return
      if (canAddUnits(line, quantity, task.isFromVan))
        await salesStore.assignBasketQuantity(index, quantity, false, task)
    }

    /** Answers whether it worked. If not, the person has been told why. */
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
     * What follows once the person is sure. A line goes by its place: when another one has gone since the press, that may be
     * somebody else's.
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
      /** With less than one unit the line goes, but only where the person has agreed to that. */
      updateVariantQty: (index: number, step: 1 | -1, mayDelete: boolean) =>
        editLine(async (task) => {
          const line = (await salesStore.linesOf(task))[index]
          if (!line) return
          // The presses before this one may have left just one, or what was typed may be all that the van has.
          const quantity = line.qty + step
          if ((quantity >= 1 || mayDelete) && canAddUnits(line, quantity, task.isFromVan))
            await salesStore.updateBasketQuantity(index, step, false, task)
        }),
      deleteBasketLine: (index: number) => editLine((task) => salesStore.deleteBasketLine(index, task))(),
    }
  })
  // A field that goes with its screen isn't left before.
  useLayoutEffect(() => edits.endTyping, [edits])
  return { edits, isEditing: editCount > 0 }
}
export type BasketEdits = ReturnType<typeof useBasketEdits>["edits"]

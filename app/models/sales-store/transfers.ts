import dayjs from "dayjs"
import { UserHelper } from "../../helpers/user-helper"
import { translate } from "../../i18n"
import type { INVOICE } from "../../sales/invoice"
import { isRefused, isUnanswered } from "../../services/api/problem"
import { dayText } from "../../utils/dates"
import { followingUp, reporting } from "../../utils/failures"
import { generateSyncId } from "../../utils/ids"
import { isRecent } from "../../utils/recent"
import { showFailure, showToast } from "../../utils/toast"
import { setUpBasket } from "./basket-setup"
import { getInitInvoiceHeader } from "./document-header"
import {
  documentOf,
  emptied,
  ended,
  isOpen,
  type KeptBasket,
  keep,
  saidOf,
  settled,
  show,
} from "./kept-basket"
import type { Task } from "./sales-state"

/** The back office may work on an attempt for so long after its connection has broken. */
const underWayMs = 5 * 60_000

/**
 * Keeps the basket as it is before or after an attempt. One that names a warehouse (`transferredWith`) was sent there, and
 * may have been made although no answer came.
 */
const keepAs = async (self: KeptBasket, task: Task, document: INVOICE) => {
  await keep(self, task, document, settled)
  show(self, task, document)
}

/** Goods that weren't transferred, so that they can be changed. */
const released = (document: INVOICE) => document.copy({ transferredWith: undefined, unansweredAt: undefined })

const unknownTransfer = (cause: unknown) =>
  new Error(translate("salesOrderScreen.transferUnknown"), { cause })

const post = async (self: KeptBasket, task: Task, document: INVOICE) => {
  const { sync_id, transferredWith: warehouse } = document
  const { origin_warehouse: van, creator, company_namespace } = await getInitInvoiceHeader(self)
  const comment = document.comment || saidOf(self, task).comment
  const isLoad = task.basketStructure === "load"
  await self.environment.api.submitLoad({
    sync_id,
    type: task.basketStructure,
    ...(isLoad ? { from: warehouse, to: van, comment } : { from: van, to: warehouse }),
    creator: { ...creator },
    variants: document[task.lines].map((line) => ({
      ...line,
      _id: line.variant.product_id,
      variant_id: line.variant.variant_id,
    })),
    company_namespace,
    time: Date.now(),
  })
}

/**
 * Looks for a transfer whose answer was lost in the back office's own list. Answers nothing while that can't be told. The
 * list doesn't name the `sync_id`, but until this transfer is settled, the phone makes no other one of its type.
 */
const wasMade = async (self: KeptBasket, task: Task, { transferredAt = 0, unansweredAt = 0 }: INVOICE) => {
  if (isRecent(unansweredAt, underWayMs)) return undefined
  const { user_id } = await new UserHelper().getUser()
  const list = await reporting("looking for a transfer", () =>
    self.environment.api.getTransfers(user_id ?? "", 1),
  )
  return list?.data.some(({ type, time }) => type === task.basketStructure && Number(time) >= transferredAt)
}

/** What a failed attempt leaves behind. Returns where an earlier one, whose answer was lost, has made the transfer. */
const afterFailure = async (self: KeptBasket, task: Task, document: INVOICE, failure: unknown) => {
  if (isUnanswered(failure)) throw failure
  if (isRefused(failure)) {
    await keepAs(self, task, released(document))
    throw failure
  }
  // An answer such as 500 tells only that this attempt has failed.
  const isMade = document.unansweredAt ? await wasMade(self, task, document) : false
  if (isMade) return
  const isUnknown = isMade === undefined
  await keepAs(self, task, isUnknown ? document : document.copy({ unansweredAt: undefined }))
  throw isUnknown ? unknownTransfer(failure) : failure
}

/** The goods have changed hands: from here on nothing can fail any more. */
const finish = async (self: KeptBasket, task: Task) => {
  const done = (what: string, work: () => Promise<unknown>) => followingUp(`${what} after a transfer`, work)
  await done("emptying the basket", () => keep(self, task, emptied, ended(task)))
  const everything = { from_updatedAt: "0", disabled: false }
  await done("fetching the stock", () => self.getAndUpdateAllVurodEziInventory(everything))
  await done("listing the transfers", () => {
    // One without the newest transfer would have it made again.
    self.rootStore.salesTransferStore.onRefreshHandle()
    return self.rootStore.salesTransferStore.getTransfers()
  })
  if (!isOpen(self, task)) return
  self.updateInvoiceComment("")
  await setUpBasket(self)
}

const send = async (self: KeptBasket, task: Task, document: INVOICE) => {
  // Marked before it leaves: the application can end before the answer comes.
  await keepAs(self, task, document.copy({ unansweredAt: Date.now() }))
  try {
    await post(self, task, document)
  } catch (error) {
    await afterFailure(self, task, document, error)
  }
  await finish(self, task)
}

/**
 * Before anything about a transfer changes whose answer was lost: asks for the same again, which the back office makes once.
 * Answers whether it has happened, so that the basket is empty.
 */
export async function settleTransfer(self: KeptBasket, task: Task) {
  const document = await documentOf(self, task)
  if (!document.transferredWith) return false
  try {
    await send(self, task, document)
  } catch (error) {
    if (isRefused(error)) return false
    const tried = await documentOf(self, task)
    if (tried.unansweredAt) throw unknownTransfer(error)
    // The back office fails at these goods each time. Kept as they are, nobody could ever load others.
    await keepAs(self, task, released(tried))
    return false
  }
  showToast(translate("salesOrderScreen.transferArrived"), null, 5000, "info")
  return true
}

/** Goods that the van exchanges with a warehouse. Both ends must know of it at once, so it isn't queued. */
export const transfers = (self: KeptBasket) => {
  const transfer = async (task: Task, warehouse: string) => {
    const { transferredWith: former, transferredAt = 0 } = await documentOf(self, task)
    // Elsewhere or on another day he wants these goods once more, not the first try again.
    const isAnother = former !== warehouse || dayText(dayjs(transferredAt)) !== dayText()
    if (former && isAnother && (await settleTransfer(self, task))) return false
    const document = await documentOf(self, task)
    // A second press comes after the first has taken everything.
    if (!document[task.lines].length) return false
    // What has never left the phone can be changed and thrown away.
    if (!document.transferredWith && !self.rootStore.networkInfoStore.isConnected)
      throw new Error("cannot-connect")
    // One that has failed goes on under its id: had it been made after all, it isn't made a second time.
    const { sync_id = generateSyncId() } = document
    const first = { sync_id, transferredWith: warehouse, transferredAt: Date.now() }
    await send(self, task, document.transferredWith ? document : document.copy(first))
    return true
  }

  const submit = async (problem: string) => {
    const { task } = self
    const { _id: warehouse = "" } = self.rootStore.salesTransferStore.selectedWarehouse
    try {
      return await self.following(() => self.inTurn(() => transfer(task, warehouse)))
    } catch (error) {
      // The back office's own words, such as "Only 80 are left there": they say what to change.
      showFailure(error, 2500)
      throw new Error(problem)
    }
  }

  return {
    submitLoad: (): Promise<boolean> => submit("error while submit the order"),
    submitUnload: (): Promise<boolean> => submit("error while submint the order"),
  }
}

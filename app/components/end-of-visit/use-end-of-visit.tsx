import { useState } from "react"
import { type TxKey, translate } from "../../i18n"
import { useStores } from "../../models"
import type { CurrentVisit } from "../../models/visit-store/visit-state"
import { navigate, whereabouts } from "../../platform/navigate"
import { color } from "../../theme"
import { showAlert, showToast } from "../../utils"
import { confirmed } from "../../utils/toast"
import { useNavigation } from "../navigating"
import { SingleListSelect } from "../single-list-select"

/** Unfinished work. The visit can end without it only where the representative may say so. */
type Reminder = {
  isVisible: boolean
  question: TxKey
  back: TxKey
  /** Leads there from wherever he is by now: the questions can come after he has left the screen. */
  goBack: () => unknown
  canEnd: boolean
}

const warn = (tx: TxKey) => showToast(translate(tx), null, 1500, "warning")

/**
 * The way to the end of a visit, past everything that may still be open, wherever it is ended: `_handleEndVisit` begins
 * it, and `feedbackOptions` belongs on the screen.
 */
export const useEndOfVisit = (
  /** Called as soon as nothing can keep the visit from ending. */
  onEnd: () => void = () => {},
) => {
  const navigation = useNavigation()
  const stores = useStores()
  const {
    auditStore,
    jobStore,
    mapStore,
    productSelectionStore,
    representativeStore,
    retailExecutionStore,
    salesStore,
    settingsStore,
    visitStore,
  } = stores
  /** Whether the feedback options show. */
  const [isVisible, setIsVisible] = useState(false)

  /** It can end by itself before he is asked, or meanwhile, such as when he drives off. */
  const isRunning = () => Boolean(visitStore.currentVisitData.visitId)

  const _endVisit = async (optionId: string) => {
    if (!isRunning()) return
    const end = await visitStore.generateEndVisitData(optionId, false)
    if (!end) return
    onEnd()
    await visitStore.endVisit(end)
  }

  const _handleEndVisitPress = () => {
    // On a weak network the questions can come after he has left this screen, where the options would show.
    if (visitStore.visitFeedbackOptions.length > 0 && navigation.isFocused()) setIsVisible(true)
    else void _endVisit("0")
  }

  const handleEndVisitConstant = async () => {
    const isMeant = await confirmed({
      messageTx: "activitiesTab.areYouSureYouWantEndVisit",
      yesTx: "activitiesTab.endVisit",
      noTx: "common.cancel",
    })
    if (isMeant) _handleEndVisitPress()
  }

  const backToCart = async (structure: "inv" | "msl") => {
    // Its prices can take long to come.
    const isStillThere = whereabouts()
    const { visitClient } = visitStore.currentVisitData
    // The questions are about the visited client, while another one may be selected.
    if (visitClient) await mapStore._updateSelectedClient(visitClient.id)
    const sold = structure === "inv" ? "salesInvoice" : "salesOrder"
    salesStore.setupStructure(sold)
    // Who was paying at once still does.
    salesStore.updateCashSalesInvoice(structure === "inv" && salesStore.cashSaleOf === visitClient?.id)
    await salesStore.setupBasket()
    const { items, return_items } = salesStore.invoice
    // What only comes back shows on a side of its own.
    const route = items.length === 0 && return_items.length > 0 ? "salesReturn" : sold
    if (route !== sold) salesStore.setupStructure(route)
    if (isStillThere()) navigate("basket", { route, screenColor: color[route] })
  }

  const reminders = async (visit: CurrentVisit | undefined): Promise<Reminder[]> => {
    const { modules, permissions } = representativeStore.repData
    const basket = await salesStore.findOpenBasket()
    const all = [
      {
        isVisible: !!basket,
        question: "salesOrderScreen.checkInvoiceBeforeEndVisit",
        back: "salesOrderCartScreen.backToCart",
        goBack: () => basket && backToCart(basket),
        canEnd: true,
      },
      {
        isVisible: await retailExecutionStore.isThereValuesInSources(),
        question: "retailExcution.checkEntriesBeforeEndVisit",
        back: "retailExcution.backToEntries",
        goBack: () => navigate("retailExecutionScreen"),
        canEnd: true,
      },
      {
        isVisible:
          !!modules?.includes("Item Status") &&
          !visit?.is_item_selection_submitted &&
          !permissions.repCanEndVisitWithoutSubmittingItemStatus &&
          (await productSelectionStore.canBeFilled()),
        question: "productSelection.fillItemStatusBeforeEndingVisit",
        back: "productSelection.goToItemStatus",
        goBack: () => navigate("productSelectionScreen"),
        canEnd: false,
      },
    ] satisfies Reminder[]
    return all.filter(({ isVisible }) => isVisible)
  }

  /** They come one after the other. Only who answers the last with the end gets to it. */
  const remind = (open: readonly Reminder[]) => {
    let answers = 0
    for (const { question, back, goBack, canEnd } of open) {
      const answered = (act?: () => unknown) => () => {
        answers++
        if (isRunning()) act?.()
      }
      const end = {
        text: translate("activitiesTab.endVisit"),
        onPress: answered(() => answers === open.length && handleEndVisitConstant()),
      }
      void showAlert({
        message: translate(question),
        buttons: [
          { text: translate("common.cancel"), style: "cancel", onPress: answered() },
          { text: translate(back), onPress: answered(goBack) },
          ...(canEnd ? [end] : []),
        ],
        cancelable: false,
      })
    }
  }

  const _handleEndVisit = async () => {
    if (await auditStore.isThereOpenAudit()) return warn("activitiesTab.youHaveAnOpenAudit")
    const { toDo, impossible } = await jobStore.requiredJobs()
    if (toDo.length > 0) return warn("generalErrors.jobsNotDone")
    if (impossible.length > 0) showToast(translate("generalErrors.jobsImpossible"), null, 5000, "warning")
    const visit = await visitStore.getVisitFromRealm()
    if (!isRunning()) return
    // After a start nobody has read them yet where the visit is ended from its work order.
    await visitStore.getAndSaveCrossProductLines()
    const { crossProductLines, productLines } = visitStore
    // They are chosen on a card that not every company has.
    const canChoose = representativeStore.repData.modules.includes("Basic") && crossProductLines.length > 1
    const mustChoose = settingsStore.visit.manual_product_line_selection && canChoose
    if (mustChoose && !productLines.length) return warn("activitiesTab.productLinesWarning")

    const open = await reminders(visit)
    if (!isRunning()) return
    if (open.length > 0) remind(open)
    else await handleEndVisitConstant()
  }

  const feedbackOptions = (
    <SingleListSelect
      isVisible={isVisible}
      title={translate("activitiesTab.selectVisitFeedbackOption")}
      data={visitStore.visitFeedbackOptions}
      id="_id"
      name="label"
      hideCancel
      closeModal={() => setIsVisible(false)}
      handleSubmit={({ _id }) => void _endVisit(_id)}
    />
  )
  return { _handleEndVisit, feedbackOptions }
}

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

/** Unfinished work. With `canEnd`, the representative may end the visit without it. */
type Reminder = {
  isVisible: boolean
  question: TxKey
  back: TxKey
  /** Opens the unfinished work, from whatever screen is open by then. */
  goBack: () => unknown
  canEnd: boolean
}

const warn = (tx: TxKey) => showToast(translate(tx), null, 1500, "warning")

/**
 * Ends a visit after checking for unfinished work. `_handleEndVisit` starts it, and the screen has to render
 * `feedbackOptions`.
 */
export const useEndOfVisit = (
  /** Called just before the visit ends, after all questions. */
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

  /**
   * The visit can end by itself before or during the questions, such as when the representative drives away.
   */
  const isRunning = () => Boolean(visitStore.currentVisitData.visitId)

  const _endVisit = async (optionId: string) => {
    if (!isRunning()) return
    const end = await visitStore.generateEndVisitData(optionId, false)
    if (!end) return
    onEnd()
    await visitStore.endVisit(end)
  }

  const _handleEndVisitPress = () => {
    // On a slow network, the representative may have left this screen, where the options would show.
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
    // Fetching the prices can take long: the basket opens only if the representative is still here.
    const isStillThere = whereabouts()
    const { visitClient } = visitStore.currentVisitData
    // The questions are about the visited client, while another one may be selected.
    if (visitClient) await mapStore._updateSelectedClient(visitClient.id)
    const sold = structure === "inv" ? "salesInvoice" : "salesOrder"
    salesStore.setupStructure(sold)
    // A checkout that was begun as a cash sale continues as one.
    salesStore.updateCashSalesInvoice(structure === "inv" && salesStore.cashSaleOf === visitClient?.id)
    await salesStore.setupBasket()
    const { items, return_items } = salesStore.invoice
    // A basket that holds only returned goods has a view of its own.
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

  /** Shows the questions one after the other. "End visit" goes on only as the answer to the last one. */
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
    // After a restart, the product lines aren't loaded yet if the visit is ended from its work order.
    await visitStore.getAndSaveCrossProductLines()
    const { crossProductLines, productLines } = visitStore
    // Product lines are chosen on a card that only companies with the module "Basic" have.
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

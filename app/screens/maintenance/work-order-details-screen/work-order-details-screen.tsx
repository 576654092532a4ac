import { StackActions, useRoute } from "@react-navigation/native"
import { observer } from "mobx-react-lite"
import { useEffect, useRef, useState } from "react"
import { KeyboardAvoidingView, StyleSheet } from "react-native"
import { ActionSheet } from "../../../components/action-sheet"
import type { SheetHandle } from "../../../components/bottom-sheet"
import { useEndOfVisit } from "../../../components/end-of-visit"
import { HeaderIconBtn } from "../../../components/header-controls"
import { useNavigation } from "../../../components/navigating"
import { ScreenHeader } from "../../../components/screen-header"
import { TabView } from "../../../components/tab-view"
import { translate } from "../../../i18n"
import { useShown, useStores } from "../../../models"
import { color } from "../../../theme"
import { renderName, reporting, showFailure } from "../../../utils"
import { useNews } from "../use-news"
import { openOrder, useOwnRecord } from "../use-own-record"
import { useStatusChange } from "../use-status-change"
import { Comments } from "./comments"
import { OrderDetails } from "./order-details"
import { StartEndVisit } from "./start-end-visit"
import { StatusBoxes } from "./status-boxes"
import { useClientOfOrder } from "./use-client-of-order"
import { useVisitControl } from "./use-visit-control"

/** One work order: its status, details and comments, and the visit in which it is done. */
export const WorkOrderDetailsScreen = observer(function WorkOrderDetailsScreen() {
  const navigation = useNavigation()
  const { isFromWorkRequest = false } = (useRoute().params ?? {}) as { isFromWorkRequest?: boolean }
  const { authStore, salesStore, serviceStore, visitStore } = useStores()
  const { _id = "", name = "", local_name, status } = serviceStore.selectedWorkOrder
  const [tab, setTab] = useState(0)
  const options = useRef<Pick<SheetHandle, "show">>(null)
  const { comingTo, change } = useStatusChange()
  const { _handleEndVisit, feedbackOptions } = useEndOfVisit()
  const own = useOwnRecord(openOrder)
  useClientOfOrder()

  useEffect(() => {
    visitStore.getVisitFeedbackOptionsFromRealm().catch(showFailure)
  }, [visitStore])
  useNews(serviceStore.getAndSaveCommentThreads, tab)
  useNews(serviceStore.getOrderChanges)
  useShown(
    () => _id && reporting("reading comments", () => serviceStore.getCommentThreadsByDocumentId(_id)),
    [_id],
  )

  const onPressStatusBox = (wanted: string, order = serviceStore.selectedWorkOrder) => {
    if (!order._id) return
    if (wanted !== order.status || serviceStore.isStatusWaiting(order._id)) void change(order._id, wanted)
  }
  const visit = useVisitControl(onPressStatusBox)
  const { isThereVisit, visitType, isWorking } = visit
  const isBusy = isWorking || visitStore.isLoading || salesStore.loadingSubmitInvoice

  const goHome = () => {
    // If a notification has opened the order above a form that is being filled in, return to the form.
    const beneath = navigation.getState().routes.at(-2)?.name ?? ""
    if (["createWorkOrderRequestScreen", "createWorkOrderScreen"].includes(beneath)) navigation.goBack()
    else navigation.dispatch(StackActions.popToTop())
  }

  const isReading = tab === 0
  const isOver = status === "done" || status === "cancelled"
  const hasVisitBar =
    isReading && !isFromWorkRequest && !authStore.isLoginAsAdmin && (!isOver || isThereVisit)
  const canUnlink = visitType === "unlink"

  return (
    <KeyboardAvoidingView behavior="padding" style={styles.screen}>
      <ScreenHeader
        title={renderName(name, local_name)}
        isTitleCentered
        onBack={authStore.isLoginAsAdmin ? goHome : undefined}
      >
        {HeaderIconBtn(() => options.current?.show(), "dots-horizontal", "MaterialCommunityIcons", "RIGHT")}
      </ScreenHeader>
      {isReading && (
        <StatusBoxes
          status={status}
          isUpdating={comingTo(_id) !== undefined || isWorking}
          disabled={isBusy || isFromWorkRequest}
          onPress={(wanted) => onPressStatusBox(wanted)}
        />
      )}
      <TabView
        index={tab}
        onIndexChange={setTab}
        tabs={[
          {
            key: "details",
            title: translate("workOrders.details").toUpperCase(),
            scene: <OrderDetails isFromWorkRequest={isFromWorkRequest} isWatched={isReading} />,
          },
          {
            key: "comments",
            title: translate("workOrders.comments").toUpperCase(),
            scene: <Comments key={own.current._id} />,
          },
        ]}
      />
      {hasVisitBar && (
        <StartEndVisit
          isThereVisit={isThereVisit}
          visitTime={Number(visitStore.currentVisitData.visitTime ?? 0)}
          loading={isBusy}
          visitType={visitType}
          onPressStartVisit={() => void visit._handleOnStartVisit()}
          onPressEndVisit={_handleEndVisit}
          onPressLinkVisit={(mode) => void visit.onPressLinkVisit(mode)}
        />
      )}
      {feedbackOptions}
      <ActionSheet
        actionSheetRef={options}
        options={[...(canUnlink ? [translate("workOrders.unlinkVisit")] : []), translate("common.cancel")]}
        cancelButtonIndex={canUnlink ? 1 : 0}
        destructiveButtonIndex={canUnlink ? 1 : 0}
        onPress={(index) => canUnlink && index === 0 && void visit.onPressLinkVisit("unlink")}
      />
    </KeyboardAvoidingView>
  )
})

const styles = StyleSheet.create({ screen: { flex: 1, backgroundColor: color.background } })

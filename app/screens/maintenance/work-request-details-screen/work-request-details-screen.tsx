import { observer } from "mobx-react-lite"
import { StyleSheet, View } from "react-native"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import { Button } from "../../../components/button"
import { useLoading } from "../../../components/loading"
import { useNavigation } from "../../../components/navigating"
import { ScreenHeader } from "../../../components/screen-header"
import { useSending } from "../../../components/sending"
import { Text } from "../../../components/text"
import { translate } from "../../../i18n"
import { useStores } from "../../../models"
import { color } from "../../../theme"
import { reporting, showToast } from "../../../utils"
import { PriorityPill } from "../marks"
import {
  countOf,
  descriptionRow,
  originRows,
  RecordDetails,
  RecordName,
  useRecordSheet,
} from "../record-details"
import { useOpening } from "../use-opening"
import { openRequest, useOwnRecord } from "../use-own-record"
import { RequestStatus } from "./request-status"

/** One work request. An admin approves or rejects it here. */
export const WorkRequestDetailsScreen = observer(function WorkRequestDetailsScreen() {
  const { authStore, serviceStore } = useStores()
  useOwnRecord(openRequest)
  const request = serviceStore.selectedWorkRequest
  const hasActions =
    request.status === "approved" || (request.status === "pending" && authStore.isLoginAsAdmin)
  const { assets = [], asset_units: units = [], client_location: location } = request
  const { workorder_categories: categories = [] } = request
  const open = useOpening()
  const { show, sheet } = useRecordSheet("workRequest-details")

  const listRow = (
    label: string,
    records: typeof assets | typeof units | typeof categories,
    value: string,
  ) => ({
    label,
    value,
    onPress: () => show(label, records),
  })
  return (
    <View style={styles.screen}>
      <ScreenHeader titleTx="assets.details" isTitleCentered />
      <RecordName>{request.name}</RecordName>
      <RequestStatus status={request.status} />
      <RecordDetails
        hasBarBelow={hasActions}
        media={request.media}
        sections={[
          {
            data: [
              listRow(
                translate("workOrders.workorderCategories"),
                categories,
                countOf(categories, "workOrders.category", "workOrders.categories"),
              ),
              {
                label: translate("workOrders.priority"),
                value: request.priority_human && <PriorityPill priority={request.priority_human} />,
              },
            ],
          },
          {
            data: [
              { label: translate("locationsTab.client"), value: request.client?.name },
              {
                label: translate("workOrders.clientLocation"),
                value: location?.name,
                onPress: () =>
                  open("clientLocationDetailsScreen", () =>
                    serviceStore.getClientLocationById(location?._id ?? ""),
                  ),
              },
            ],
          },
          {
            data: [
              listRow(translate("assets.assets"), assets, `${assets.length || ""}`),
              listRow(translate("workOrders.assetUnits"), units, `${units.length || ""}`),
            ],
          },
          { data: [descriptionRow(request.description)] },
          { data: originRows(request.createdAt, request.creator?.name) },
        ]}
      />
      <Actions isOffered={hasActions} />
      {sheet}
    </View>
  )
})

/**
 * The actions for a request: an admin approves or rejects it, and an approved one links to its work order.
 */
const Actions = observer(function Actions({ isOffered }: { isOffered: boolean }) {
  const navigation = useNavigation()
  const { networkInfoStore, serviceStore } = useStores()
  const { bottom } = useSafeAreaInsets()
  const open = useOpening()
  const { isSending, send } = useSending()
  const { isLoading, load } = useLoading()
  const isBusy = isSending || isLoading
  const { _id = "", status } = serviceStore.selectedWorkRequest

  const orderOf = ({ _id: open, workorder }: typeof serviceStore.selectedWorkRequest) =>
    (open === _id && workorder) || ""
  const readOrder = async (isAwaited: () => boolean) => {
    // A request that was approved on this phone doesn't have the id of its work order yet.
    if (!orderOf(serviceStore.selectedWorkRequest)) await serviceStore.getAndSaveWorkOrderRequests()
    return (
      isAwaited() &&
      serviceStore.getWorkOrderById(orderOf(serviceStore.selectedWorkRequest), "online", isAwaited)
    )
  }
  const showOrder = () => load(() => open("workOrderDetailsScreen", readOrder, { isFromWorkRequest: true }))

  const reject = () =>
    send(async () => {
      if (!(await serviceStore.isUndecided(_id)))
        return void showToast(translate("workRequests.alreadyDecided"), null, 3000, "warning")
      const { state } = await serviceStore.updateWorkOrderRequest(_id, { status: "rejected" })
      if (state !== "accepted") showToast(translate("workRequests.rejectionSaved"), null, 3000, "info")
      void reporting("fetching work requests", serviceStore.getAndSaveWorkOrderRequests)
      return navigation.goBack
    })

  // Mounted without a button, too, since it still has to navigate back after a rejection.
  if (!isOffered) return null
  const place = [styles.actions, { paddingBottom: bottom + 12 }]
  if (status === "approved")
    return (
      <View style={place}>
        <Button
          tx="workRequests.viewInWorkOrder"
          isBusy={isBusy}
          disabled={isBusy || !networkInfoStore.isConnected}
          onPress={showOrder}
          style={styles.action}
        />
      </View>
    )
  const decision = serviceStore.decisionOn(_id)
  if (decision)
    return (
      <View style={place}>
        <Text
          tx={decision === "approved" ? "workRequests.approvalSaved" : "workRequests.rejectionSaved"}
          style={styles.decision}
        />
      </View>
    )
  return (
    <View style={place}>
      <Button
        tx="workRequests.reject"
        kind="outlined"
        color="#c82b2b"
        isBusy={isBusy}
        onPress={reject}
        style={styles.action}
      />
      <Button
        tx="workRequests.approve"
        color="#47bc84"
        disabled={isBusy}
        onPress={() => navigation.navigate("createWorkOrderRequestScreen")}
        style={styles.action}
      />
    </View>
  )
})

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: color.background },
  actions: { flexDirection: "row", gap: 12, paddingHorizontal: 16, paddingTop: 12 },
  action: { flex: 1 },
  decision: { flex: 1, minHeight: 48, fontSize: 15, textAlign: "center", color: color.grey_600 },
})

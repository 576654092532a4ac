import { observer } from "mobx-react-lite"
import { useFetching } from "../../../components/loading"
import { useNavigation } from "../../../components/navigating"
import { translate } from "../../../i18n"
import { useStores } from "../../../models"
import { getFormattedDate, showToast } from "../../../utils"
import { PriorityPill } from "../marks"
import { countOf, descriptionRow, originRows, RecordDetails, useRecordSheet } from "../record-details"
import { SalesActions } from "../sales-actions"
import { useOpening } from "../use-opening"
import { useShownByScroll } from "../use-shown-by-scroll"
import { DueDate } from "./due-date"

type OrderDetailsProps = {
  /** Whether the order was opened from its request, where it is read-only. */
  isFromWorkRequest: boolean
  /** Whether the tab is open. */
  isWatched: boolean
}

/** The details of a work order, with links to the records that it refers to. */
export const OrderDetails = observer(function OrderDetails({
  isFromWorkRequest,
  isWatched,
}: OrderDetailsProps) {
  const navigation = useNavigation()
  const { clientStore, formStore, serviceStore, visitStore } = useStores()
  const order = serviceStore.selectedWorkOrder
  const { client, client_location, description, due_date, start_date } = order
  const { workorder_categories = [], forms = [], assets = [], asset_units = [], assigned_to = [] } = order
  const isThereVisit = !!visitStore.currentVisitData.visitTime
  const { show, sheet } = useRecordSheet("workorder_details")
  const open = useOpening()
  const { isShown, scroll } = useShownByScroll(order._id)
  const { isLoading: isOpeningClient, load } = useFetching()

  const _handleViewClient = () =>
    load(
      () => clientStore.setupViewMode(client?._id),
      () => navigation.push("addClientScreen"),
    )

  const openForm = async ({ _id, name }: { readonly _id: string; readonly name: string }) => {
    if (!isThereVisit)
      return showToast(translate("workOrders.startVisitBeforeFillForm"), null, 1500, "warning")
    if (isFromWorkRequest) return
    await formStore.updateSelectedFormData({ formId: _id, formTitle: name })
    navigation.navigate("formDetailsScreen", { form_id: _id, workorder: order._id })
  }
  const openAsset = ({ _id }: { readonly _id: string }) => {
    serviceStore.addOrUpdateSelectedWorkOrder({ assetId: _id })
    return open("assetDetailsScreen", () => serviceStore.getAssetById(_id))
  }
  const openUnit = ({ _id }: { readonly _id: string }) => {
    serviceStore.addOrUpdateSelectedWorkOrder({ assetUnitId: _id })
    return open("assetUnitDetailsScreen", () => serviceStore.getAssetUnitById(_id))
  }

  /** A row that opens a list. */
  const listRow = (
    label: string,
    value: string | number,
    records: typeof assets,
    onChoose?: Parameters<typeof show>[2],
  ) => ({ label, value, onPress: () => show(label, records, onChoose) })

  return (
    <>
      <RecordDetails
        {...scroll}
        media={order.media}
        roomBelow={isThereVisit ? 70 : 120}
        hasBarBelow={isThereVisit && !isFromWorkRequest}
        sections={[
          {
            data: [
              listRow(
                translate("workOrders.workorderCategories"),
                countOf(workorder_categories, "workOrders.category", "workOrders.categories"),
                workorder_categories,
              ),
              {
                label: translate("locationsTab.client"),
                value: client?.name,
                isBusy: isOpeningClient,
                onPress: _handleViewClient,
              },
              {
                label: translate("workOrders.clientLocation"),
                value: client_location?.name,
                navigate: !!client_location?._id,
                onPress: () =>
                  open("clientLocationDetailsScreen", () =>
                    serviceStore.getClientLocationById(client_location?._id ?? ""),
                  ),
              },
              listRow(
                translate("assets.fillAForm"),
                countOf(forms, "workOrders.form", "workOrders.forms"),
                forms,
                openForm,
              ),
            ],
          },
          {
            data: [
              {
                label: translate("workOrders.priority"),
                value: order.priority_human && <PriorityPill priority={order.priority_human} />,
              },
              {
                label: translate("workOrders.startDate"),
                value: start_date && getFormattedDate(start_date, "YYYY-MM-DD"),
              },
              {
                label: translate("workOrders.dueDate"),
                value: due_date && <DueDate date={due_date} status={order.status} />,
              },
            ],
          },
          {
            data: [
              listRow(translate("assets.assets"), assets.length, assets, openAsset),
              listRow(translate("workOrders.assetUnits"), asset_units.length, asset_units, openUnit),
              listRow(
                translate("workOrders.assignedTo"),
                countOf(assigned_to, "workOrders.rep", "workOrders.reps"),
                assigned_to,
              ),
            ],
          },
          { data: [descriptionRow(description)] },
          { data: originRows(order.createdAt, order.creator?.name) },
        ]}
      />
      {sheet}
      {isWatched && isShown && !isFromWorkRequest && <SalesActions />}
    </>
  )
})

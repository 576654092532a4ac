import { useRoute } from "@react-navigation/native"
import { useNavigation } from "../../../components/navigating"
import { translate } from "../../../i18n"
import { type RootStore, useStores } from "../../../models"
import { showToast } from "../../../utils"
import { CreationForm } from "./creation-form"
import { descriptionField, mediaField, nameField, pickersOf, priorityField, type Values } from "./form-fields"

const sectionsOf = (stores: RootStore) => {
  const { assets, categories, client, location, representatives, units } = pickersOf(
    stores,
    "create_workOrder",
  )
  return [
    {
      fields: [
        nameField("workOrders.workOrderName", "workOrders.workOrderNamePlaceholder"),
        { key: "local_name", type: "text", name: "Local Name(Optional)", placeholder: "Local name" },
        mediaField,
        { ...categories, required: true },
      ],
    },
    {
      titleTx: "workOrders.clientDetails",
      fields: [
        { ...client, required: true },
        location,
        ...(stores.authStore.isLoginAsAdmin ? [representatives] : []),
      ],
    },
    { titleTx: "workOrders.assetsDetails", fields: [assets, units] },
    {
      fields: [priorityField("workOrders.priority"), descriptionField()],
    },
  ] as const
}

/** Creates a work order. A representative's own one is assigned to the representative. */
export const CreateWorkOrderScreen = () => {
  const { asset, assetUnit } = (useRoute().params ?? {}) as { asset?: string; assetUnit?: string }
  const navigation = useNavigation()
  const stores = useStores()
  const { id } = stores.representativeStore.repData
  const start = {
    name: "",
    local_name: "",
    priority_human: "none",
    assets: asset ? [asset] : [],
    asset_units: asset && assetUnit ? [assetUnit] : [],
    media: [],
    client: "",
    workorder_categories: [],
    assigned_to: stores.authStore.isLoginAsAdmin ? [] : [id],
  }
  const create = async (order: Values) => {
    await stores.serviceStore.createWorkOrder(order)
    showToast(translate("workOrders.createdSuccessfully"), null, 3000, "success")
    // An admin has no such tabs, and returns to the previous screen.
    return stores.authStore.isLoginAsAdmin ? navigation.goBack : () => navigation.popTo("serviceScreen")
  }
  return (
    <CreationForm
      key={`${asset} ${assetUnit}`}
      titleTx="workOrders.createWorkOrder"
      hintTx="workOrders.submittingHint"
      sections={sectionsOf(stores)}
      start={start}
      onCreate={create}
    />
  )
}

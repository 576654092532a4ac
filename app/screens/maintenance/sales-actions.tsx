import { observer } from "mobx-react-lite"
import { Icon } from "../../components/icon"
import { useNavigation } from "../../components/navigating"
import { translate } from "../../i18n"
import { useStores } from "../../models"
import { color } from "../../theme"
import { FloatingAction, type FloatingActionEntry } from "./floating-action"

type SalesActionsProps = {
  /** The height of the phone's own buttons, unless a bar below keeps clear of them already. */
  bottom?: number
}

/** The buttons for sales during a visit. The documents refer to the work order and its open asset. */
export const SalesActions = observer(function SalesActions({ bottom = 0 }: SalesActionsProps) {
  const navigation = useNavigation()
  const { mapStore, representativeStore, serviceStore, visitStore } = useStores()
  const { modules, permissions } = representativeStore.repData
  if (!visitStore.currentVisitData.visitTime || !serviceStore.selectedWorkOrder._id) return null
  // The client of the order may not be on this phone.
  if (!mapStore.selectedClient) return null

  const action = (
    key: string,
    name: string,
    icon: string,
    backgroundColor: string,
    onPressItem: () => void,
  ): FloatingActionEntry => ({
    key,
    name,
    icon: <Icon name={icon} color={color.light} />,
    style: { backgroundColor },
    onPressItem,
  })
  const actions = [
    ...(modules.includes("Sales") &&
    (permissions.repCanCreateInvoice || permissions.repCanCreateReturnInvoice)
      ? [
          action("invoice", translate("assets.createAnInvoice"), "receipt", color.salesInvoice, () =>
            navigation.navigate("invoiceReturnScreen"),
          ),
        ]
      : []),
    ...(modules.includes("Pre Sales") && permissions.repCanCreateSalesOrder
      ? [
          action("proforma", translate("activityItemCard.salesOrder"), "cart", color.salesOrder, () =>
            navigation.navigate("salesScreen", { route: "salesOrder" }),
          ),
        ]
      : []),
  ]
  return actions.length > 0 ? <FloatingAction actions={actions} style={{ bottom: 24 + bottom }} /> : null
})

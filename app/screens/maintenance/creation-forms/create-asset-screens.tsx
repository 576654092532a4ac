import { useNavigation } from "../../../components/navigating"
import { translate } from "../../../i18n"
import { useStores } from "../../../models"
import { generateUUID, showToast } from "../../../utils"
import { CreationForm } from "./creation-form"
import { descriptionField, mediaField, nameField, pickersOf, textField, type Values } from "./form-fields"

/** Stores the record, confirms it with a message, and returns to the list. */
const useCreated = (store: (values: Values) => Promise<unknown>) => {
  const navigation = useNavigation()
  return async (values: Values) => {
    await store(values)
    showToast(translate("assets.createdSuccessfully"), null, 3000, "success")
    return navigation.goBack
  }
}

export const CreateAssetScreen = () => {
  const stores = useStores()
  const { assetTypes, client, location } = pickersOf(stores, "create_asset")
  return (
    <CreationForm
      titleTx="assets.createAsset"
      start={{ name: "", local_name: "", asset_types: [], media: [] }}
      onCreate={useCreated(stores.serviceStore.createAsset)}
      sections={[
        {
          fields: [
            nameField("assets.assetName", "assets.name"),
            textField("local_name", "workOrders.localName", "assets.localName"),
            mediaField,
          ],
        },
        { titleTx: "assets.assetsDetailsRequired", fields: [{ ...assetTypes, required: true }] },
        { titleTx: "workOrders.clientDetails", fields: [client, location] },
        {
          fields: [
            descriptionField(),
            textField("model", "assets.modelOptional", "workOrders.writeHere"),
            textField("manufacturer", "assets.manufacturerOptional", "workOrders.writeHere"),
            textField("year", "assets.yearOptional", "workOrders.writeHere"),
            textField("barcode", "assets.barcodeOptional", "workOrders.writeHere", { type: "barcode" }),
          ],
        },
      ]}
    />
  )
}

export const CreateAssetUnitScreen = () => {
  const stores = useStores()
  const { asset, client, location } = pickersOf(stores, "create_assetUnit")
  const create = (unit: Values) =>
    stores.serviceStore.createAssetUnit({ ...unit, module_media_id: generateUUID() })
  return (
    <CreationForm
      titleTx="assetUnit.createAssetUnit"
      start={{ name: "", local_name: "", asset: "", media: [] }}
      onCreate={useCreated(create)}
      sections={[
        {
          fields: [
            nameField("workOrders.assetUnitName", "assets.name"),
            textField("local_name", "workOrders.localName", "workOrders.localName"),
            mediaField,
          ],
        },
        { titleTx: "workOrders.assetsDetailsRequired", fields: [{ ...asset, required: true }] },
        { titleTx: "workOrders.clientDetails", fields: [client, location] },
        {
          fields: [
            descriptionField(),
            textField("serial_nu", "workOrders.serialNumber", "workOrders.writeHere"),
          ],
        },
      ]}
    />
  )
}

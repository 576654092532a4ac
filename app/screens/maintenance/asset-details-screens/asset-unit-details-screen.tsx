import { observer } from "mobx-react-lite"
import { translate } from "../../../i18n"
import { useStores } from "../../../models"
import { renderName } from "../../../utils"
import { originRows } from "../record-details"
import { useOpening } from "../use-opening"
import { openUnit, useOwnRecord } from "../use-own-record"
import { AssetFrame } from "./asset-frame"
import { useCustomRows } from "./use-custom-rows"

/** One unit of an asset. */
export const AssetUnitDetailsScreen = observer(function AssetUnitDetailsScreen() {
  const { serviceStore } = useStores()
  useOwnRecord(openUnit)
  const unit = serviceStore.selectedAssetUnit
  const { asset } = unit
  const open = useOpening()
  const custom = useCustomRows("asset-unit", unit.customFields)
  return (
    <AssetFrame
      title="DETAILS"
      name={unit.name}
      mark="assetUnitId"
      about={{ asset: asset?._id, assetUnit: unit._id }}
      media={unit.media}
      sections={[
        {
          data: [
            { label: translate("assets.serialNumber"), value: unit.serial_nu },
            {
              label: translate("assets.asset"),
              value: asset && renderName(asset.name, asset.local_name),
              onPress: () => open("assetDetailsScreen", () => serviceStore.getAssetById(asset?._id ?? "")),
            },
            { label: translate("assets.localName"), value: unit.local_name },
          ],
        },
        { title: translate("clientDetails.customFields"), data: custom.rows },
        { data: originRows(unit.createdAt, unit.creator) },
      ]}
    >
      {custom.viewer}
    </AssetFrame>
  )
})

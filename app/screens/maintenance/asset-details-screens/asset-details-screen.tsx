/*
 * Lays out the selected asset of the service store as sections of rows and hands them to
 * `AssetFrame`, which draws them and adds the actions. Rows that lead further either open another
 * screen or show a list in a sheet. The sheet and the viewer for custom fields are passed as
 * children, because the rows can only open what is also drawn.
 */
import { observer } from "mobx-react-lite"
import { counted, translate } from "../../../i18n"
import { useStores } from "../../../models"
import { renderName } from "../../../utils"
import { descriptionRow, originRows, useRecordSheet } from "../record-details"
import { useOpening } from "../use-opening"
import { openAsset, useOwnRecord } from "../use-own-record"
import { AssetFrame } from "./asset-frame"
import { useCustomRows } from "./use-custom-rows"

/** One asset, which is a machine that is maintained. */
export const AssetDetailsScreen = observer(function AssetDetailsScreen() {
  const { serviceStore } = useStores()
  useOwnRecord(openAsset)
  const asset = serviceStore.selectedAsset
  // An asset without types gets an empty list, so the row below can still count them.
  const { location, asset_types: types = [] } = asset
  const open = useOpening()
  // One sheet serves the whole screen: `show` fills it with a title and a list.
  const { show, sheet } = useRecordSheet("asset_details")
  const custom = useCustomRows("asset", asset.customFields)

  const typeLabel = translate("assets.assetType")
  return (
    <AssetFrame
      title={translate("assets.details")}
      name={renderName(asset.name ?? "", asset.local_name)}
      mark="assetId"
      about={{ asset: asset._id }}
      media={asset.media}
      sections={[
        {
          data: [
            {
              label: translate("assets.location"),
              value: location?.name,
              // The location is requested only on a press, by its id. The asset itself supplies
              // just the name shown here.
              onPress: () =>
                open("clientLocationDetailsScreen", () =>
                  serviceStore.getClientLocationById(location?._id ?? ""),
                ),
            },
            {
              label: typeLabel,
              value: counted(types.length, "assets.assetTypes"),
              navigate: types.length > 0,
              // Shows the types already loaded with the asset. With none, `navigate` is false.
              onPress: () => show(typeLabel, types),
            },
          ],
        },
        {
          data: [
            { label: translate("assets.localName"), value: asset.local_name },
            { label: translate("assets.model"), value: asset.model },
            { label: translate("assets.manufacturer"), value: asset.manufacturer },
            { label: translate("assets.barcode"), value: asset.barcode },
            { label: translate("assets.year"), value: asset.year },
          ],
        },
        { data: [descriptionRow(asset.description)] },
        { title: translate("clientDetails.customFields"), data: custom.rows },
        { data: originRows(asset.createdAt, asset.creator) },
      ]}
    >
      {sheet}
      {custom.viewer}
    </AssetFrame>
  )
})

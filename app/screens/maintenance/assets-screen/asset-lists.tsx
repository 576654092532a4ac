import { observer } from "mobx-react-lite"
import {
  NoRecords,
  named,
  RecordList,
  RecordNote,
  RecordRow,
  useSearch,
} from "../../../components/record-list"
import { useShown, useStores } from "../../../models"
import { renderName, reporting } from "../../../utils"
import { EmptyAssetIcon } from "../empty-states"
import { useOpening } from "../use-opening"

type ListProps = { roomBelow: number }

export const AssetsList = observer(function AssetsList({ roomBelow }: ListProps) {
  const open = useOpening()
  const { serviceStore } = useStores()
  const { asked, ...search } = useSearch()
  useShown(
    () => reporting("reading assets", () => serviceStore.getAssets("disabled = false", named(asked))),
    [asked],
  )
  return (
    <RecordList
      records={serviceStore.assets}
      isLoading={serviceStore.isLoading}
      search={{ ...search, placeholderTx: "assets.searchAssets" }}
      onRefresh={serviceStore.getAndSaveAssets}
      created="asset"
      roomBelow={roomBelow}
      empty={<NoRecords Drawing={EmptyAssetIcon} tx="assets.emptyData" />}
      renderRecord={({ _id, name, local_name, location, cover_photo }) => (
        <RecordRow
          name={renderName(name, local_name)}
          picture={cover_photo}
          onPress={() => open("assetDetailsScreen", () => serviceStore.getAssetById(_id))}
        >
          {location && <RecordNote icon="location-outline" text={location.name} />}
        </RecordRow>
      )}
    />
  )
})

export const AssetsUnit = observer(function AssetsUnit({ roomBelow }: ListProps) {
  const open = useOpening()
  const { serviceStore } = useStores()
  const { asked, ...search } = useSearch()
  useShown(
    () =>
      reporting("reading asset units", () => serviceStore.getAssetUnits("disabled = false", named(asked))),
    [asked],
  )
  return (
    <RecordList
      records={serviceStore.assetUnits}
      isLoading={serviceStore.isLoading}
      search={{ ...search, placeholderTx: "assets.searchAssetUnits" }}
      onRefresh={serviceStore.getAndSaveAssetUnits}
      created="asset-unit"
      roomBelow={roomBelow}
      empty={<NoRecords Drawing={EmptyAssetIcon} tx="assets.emptyDataUnits" />}
      renderRecord={({ _id, name, local_name, asset, cover_photo }) => (
        <RecordRow
          name={renderName(name, local_name)}
          picture={cover_photo}
          onPress={() => open("assetUnitDetailsScreen", () => serviceStore.getAssetUnitById(_id))}
        >
          <RecordNote icon="git-branch-outline" text={asset && renderName(asset.name, asset.local_name)} />
        </RecordRow>
      )}
    />
  )
})

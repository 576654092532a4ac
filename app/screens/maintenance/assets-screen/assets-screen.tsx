import { observer } from "mobx-react-lite"
import { useState } from "react"
import { StyleSheet, View } from "react-native"
import { BarCode } from "../../../components/bar-code"
import { SheetManager } from "../../../components/bottom-sheet"
import { ROOM_FOR_FLOATING_BUTTON } from "../../../components/floating-button"
import { HeaderIconBtn } from "../../../components/header-controls"
import { useLoading } from "../../../components/loading"
import { useNavigation } from "../../../components/navigating"
import { TabView } from "../../../components/tab-view"
import { translate } from "../../../i18n"
import { useStores } from "../../../models"
import { color } from "../../../theme"
import { CreateButton } from "../create-button"
import { useTabActions } from "../tab-actions"
import { AssetsList, AssetsUnit } from "./asset-lists"
import { type ScannedAsset, ScannedAssetSheet, scannedAssetSheet } from "./scanned-asset-sheet"

/** The assets and their units. An asset can also be found by its barcode. */
export const AssetsScreen = observer(function AssetsScreen() {
  const navigation = useNavigation()
  const { representativeStore, serviceStore } = useStores()
  const [tab, setTab] = useState(0)
  const [isScanning, setIsScanning] = useState(false)
  const [scanned, setScanned] = useState<ScannedAsset>(null)
  const { isLoading: isLooking, load } = useLoading()
  useTabActions(
    HeaderIconBtn(
      () => setIsScanning(true),
      "qrcode-scan",
      "MaterialCommunityIcons",
      "RIGHT",
      styles.scan,
      translate("formDetails.scanBarcode"),
    ),
  )

  const find = (code: string) => {
    setScanned(null)
    setIsScanning(false)
    SheetManager.show(scannedAssetSheet)
    void load(() => serviceStore.getAssetByBarcode(code), setScanned)
  }

  const canCreate = representativeStore.repData.permissions.repCanCreateAsset
  const roomBelow = canCreate ? ROOM_FOR_FLOATING_BUTTON : 0
  return (
    <View style={styles.screen}>
      <TabView
        index={tab}
        onIndexChange={setTab}
        tabs={[
          {
            key: "assets",
            title: translate("assets.assets").toUpperCase(),
            scene: <AssetsList roomBelow={roomBelow} />,
          },
          {
            key: "assetsUnit",
            title: translate("assets.assetUnits").toUpperCase(),
            scene: <AssetsUnit roomBelow={roomBelow} />,
          },
        ]}
      />
      {canCreate && (
        <CreateButton
          onPress={() => navigation.navigate(tab === 0 ? "createAssetScreen" : "createAssetUnitScreen")}
        />
      )}
      <ScannedAssetSheet asset={scanned} isLooking={isLooking} />
      {isScanning && <BarCode onBarCodeDeceted={find} hideMe={() => setIsScanning(false)} />}
    </View>
  )
})

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: color.background },
  scan: { fontSize: 24 },
})

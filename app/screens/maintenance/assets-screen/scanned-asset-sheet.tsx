import { ActivityIndicator, StyleSheet, useWindowDimensions, View } from "react-native"
import { BottomSheet, SheetManager } from "../../../components/bottom-sheet"
import { Button } from "../../../components/button"
import { Icon } from "../../../components/icon"
import { useNavigation } from "../../../components/navigating"
import { Photo } from "../../../components/photo"
import { Text } from "../../../components/text"
import { type RootStore, useStores } from "../../../models"
import { color, tailwindPalette, typography } from "../../../theme"
import { renderName } from "../../../utils"
import { useOpening } from "../use-opening"

/** Empty if no asset has the barcode. */
export type ScannedAsset = Awaited<ReturnType<RootStore["serviceStore"]["getAssetByBarcode"]>>

export const scannedAssetSheet = "asset-barcode"

type ScannedAssetSheetProps = {
  asset: ScannedAsset
  /** Whether the search is still running. */
  isLooking: boolean
}

/** The asset whose barcode was scanned, and its actions. */
export const ScannedAssetSheet = ({ asset, isLooking }: ScannedAssetSheetProps) => {
  const { height } = useWindowDimensions()
  return (
    <BottomSheet
      id={scannedAssetSheet}
      gestureEnabled
      containerStyle={{ minHeight: Math.max(height * 0.4, 320) }}
    >
      {asset ? (
        <Found asset={asset} />
      ) : isLooking ? (
        <ActivityIndicator color={color.primary} style={styles.missing} />
      ) : (
        <Text tx="assets.couldntFindTheAsset" style={styles.missing} />
      )}
    </BottomSheet>
  )
}

const Found = ({ asset }: { asset: NonNullable<ScannedAsset> }) => {
  const { _id, name, local_name, location, cover_photo } = asset
  const navigation = useNavigation()
  const open = useOpening()
  const { serviceStore } = useStores()
  const picture = cover_photo?.thumbnail?.publicUrl
  return (
    <View style={styles.found}>
      {picture ? (
        <Photo address={picture} style={styles.picture} />
      ) : (
        <View style={[styles.picture, styles.noPicture]}>
          <Icon name="images-outline" size={36} color={tailwindPalette.gray[400]} />
        </View>
      )}
      <View>
        <Text role="heading" numberOfLines={2} style={styles.name}>
          {renderName(name, local_name)}
        </Text>
        {/* Tells apart two assets with the same barcode. */}
        {location && <Text style={styles.site}>{location.name}</Text>}
      </View>
      <Button
        tx="assets.newWorkRequest"
        onPress={async () => {
          await SheetManager.hide(scannedAssetSheet)
          navigation.navigate("createWorkOrderRequestScreen", { asset: _id })
        }}
        style={styles.button}
      />
      <Button
        tx="assets.seeAssetDetails"
        kind="plain"
        color={color.azureRadiance}
        onPress={async () => {
          await SheetManager.hide(scannedAssetSheet)
          await open("assetDetailsScreen", () => serviceStore.getAssetById(_id))
        }}
      />
    </View>
  )
}

const size = 90

const styles = StyleSheet.create({
  missing: { padding: 48, fontSize: 17, textAlign: "center" },
  found: { alignItems: "center", gap: 10, paddingHorizontal: 16, paddingTop: 16 },
  picture: { width: size, height: size, borderRadius: size / 2, backgroundColor: tailwindPalette.gray[100] },
  noPicture: { alignItems: "center", justifyContent: "center", backgroundColor: tailwindPalette.gray[200] },
  name: { fontFamily: typography.bold, fontSize: 18, textAlign: "center" },
  site: { fontSize: 15, color: color.grey_600, textAlign: "center" },
  button: { alignSelf: "stretch" },
})

/*
 * Lets the user mark the products of the chosen must-stock list as available or not, add photos
 * and submit. The products, answers and photos live in storeCheckStore, and this screen keeps only
 * the search text and whether the scanner is open. Mounting opens the list; typing and scanning
 * then go to the store, whose availableProducts is what the list draws.
 */
import { observer } from "mobx-react-lite"
import { useEffect, useState } from "react"
import { FlatList, Image, StyleSheet, View } from "react-native"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import { ActivityScreen } from "../../../components/activity-screen"
import { BarCode } from "../../../components/bar-code"
import { images } from "../../../components/images"
import { useFromTop } from "../../../components/long-list"
import { NoData } from "../../../components/no-data"
import { PhotoGrid } from "../../../components/photo-grid"
import { Pressable } from "../../../components/pressable"
import { Text } from "../../../components/text"
import { TextInputSearch } from "../../../components/text-input-search"
import { translate } from "../../../i18n"
import { useStores } from "../../../models"
import { color } from "../../../theme"
import { confirmed, showFailure } from "../../../utils"
import { MSLProductsItem } from "./msl-products-item"

/**
 * Shared by the store calls that nobody awaits, so that a failure is shown instead of becoming an
 * unhandled rejection.
 */
const tell = (error: unknown) => showFailure(error, 10_000)

/** Checks which products of a must-stock list are on the client's shelf. */
export const MslProductsScreen = observer(function MslProductsScreen() {
  const { bottom } = useSafeAreaInsets()
  const { storeCheckStore } = useStores()
  // Read while the observer renders, which is what makes the screen redraw when one of them
  // changes.
  const { availableProducts, mostPhotos, photoKey, selectedMSLCategory } = storeCheckStore
  const [text, setText] = useState("")
  const list = useFromTop<FlatList>(text)
  const [isScanning, setIsScanning] = useState(false)

  // Runs on mount, and again only if the store object itself is replaced.
  useEffect(() => {
    storeCheckStore.openList().catch(tell)
  }, [storeCheckStore])

  // The text is set at once so that the field keeps up with typing, whatever the store's search
  // takes. If the search fails, the typed text stays.
  const search = (typed: string) => {
    setText(typed)
    storeCheckStore.searchAvilableProducts(typed).catch(tell)
  }

  // The scan button depends on the list's way of checking. The photos are the footer of the
  // product list, so they scroll with it and are left out while it is empty, even if only because
  // a search found nothing.
  return (
    <ActivityScreen
      isList
      titleTx="storeCheckScreen.products"
      isReady={() => confirmed({ titleTx: "common.submitMessage" })}
      onSubmit={storeCheckStore.handleSubmit}
    >
      <View style={styles.head}>
        <TextInputSearch placeholder={translate("common.search")} value={text} onChangeText={search} />
        {selectedMSLCategory.availability_taking_method === "barcode_scan" && (
          <Pressable
            role="button"
            onPress={() => setIsScanning(true)}
            style={({ pressed }) => [styles.scan, pressed && styles.pressed]}
          >
            <Image source={images.barcodeImage} resizeMode="contain" style={styles.barcode} />
            <Text tx="storeCheckScreen.tapToScan" />
          </Pressable>
        )}
      </View>
      <FlatList
        ref={list}
        data={availableProducts}
        keyExtractor={({ created_id }) => created_id}
        renderItem={({ item }) => (
          <MSLProductsItem
            avilableProduct={item}
            name={storeCheckStore.shownName(item)}
            _toggleAvilableProduct={storeCheckStore.toggleAvailableProduct}
          />
        )}
        keyboardShouldPersistTaps="handled"
        ListEmptyComponent={<NoData withImage showSubTitle={false} />}
        ListFooterComponent={
          availableProducts.length > 0 ? (
            <View style={styles.photos}>
              <PhotoGrid
                titleTx="repReports.photos"
                photos={storeCheckStore.selectedPlanGramImagesModel}
                most={mostPhotos}
                onAdd={(photo) => void storeCheckStore.addSingleImage(photoKey, photo).catch(tell)}
                onRemove={(index) => void storeCheckStore.deleteSingleImage(photoKey, index).catch(tell)}
              />
            </View>
          ) : null
        }
        contentContainerStyle={[styles.list, { paddingBottom: bottom + 24 }]}
      />
      {isScanning && (
        <BarCode
          hideMe={() => setIsScanning(false)}
          onBarCodeDeceted={async (code) => {
            // The scanner stays open until the store has handled the code. If that fails, the next
            // two lines are skipped: the search field keeps its text and the rejection goes back
            // to BarCode.
            await storeCheckStore.avilableBarCode(code)
            // Sets the field directly instead of calling search, so the code is shown without
            // starting a second lookup.
            setText(code)
            setIsScanning(false)
          }}
        />
      )}
    </ActivityScreen>
  )
})

/**
 * The list's flexGrow lets its content fill the height even when there are no rows, which gives
 * the empty notice the whole area. The bottom padding adds the safe area to 24: an inset of 34
 * gives 58.
 */
const styles = StyleSheet.create({
  head: { paddingHorizontal: 16 },
  scan: {
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "center",
    gap: 12,
    minHeight: 56,
    marginBottom: 8,
    borderWidth: 1,
    borderRadius: 8,
    borderColor: color.palette.grey_500,
  },
  pressed: { backgroundColor: color.greyBackground },
  barcode: { width: 64, height: 40 },
  list: { flexGrow: 1 },
  photos: { padding: 16 },
})

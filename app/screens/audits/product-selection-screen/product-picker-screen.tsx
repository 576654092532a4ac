/*
 * Loads the products, filters them by typed or scanned text, and adds the tapped one to the
 * selection together with an answer. The tapped product waits in local state while the sheet asks
 * for its status. An accepted answer goes to the shared store, after which the sheet closes and
 * the screen goes back. Products that are already selected are left out of the list.
 */
import { observer } from "mobx-react-lite"
import { useDeferredValue, useEffect, useMemo, useRef, useState } from "react"
import { StyleSheet, View } from "react-native"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import { BarCode } from "../../../components/bar-code"
import type { SheetHandle } from "../../../components/bottom-sheet"
import { IconButton } from "../../../components/icon-button"
import { useLoading } from "../../../components/loading"
import { LongList } from "../../../components/long-list"
import { useNavigation } from "../../../components/navigating"
import { PlaceholderRows } from "../../../components/placeholder-rows"
import { ScreenHeader } from "../../../components/screen-header"
import { TextInputSearch } from "../../../components/text-input-search"
import { translate } from "../../../i18n"
import { type RootStore, useShown, useStores } from "../../../models"
import { color } from "../../../theme"
import { renderName, searchable } from "../../../utils"
import { searchedBarcode } from "../../../utils/barcodes"
import { NoProducts } from "./no-products"
import { ProductRow } from "./product-row"
import { itemStatusTint, ProductSelectionActionSheet } from "./product-selection-action-sheet"
import { type Answer, useValidation } from "./use-validation"

type Product = RootStore["productSelectionStore"]["products"][number]

/** Finds a product, and asks at once for its status at the client. */
export const ProductPickerScreen = observer(function ProductPickerScreen() {
  const { goBack } = useNavigation()
  const { productSelectionStore } = useStores()
  const { bottom } = useSafeAreaInsets()
  const { products, selectedProducts } = productSelectionStore
  const isSufficient = useValidation()
  const sheet = useRef<SheetHandle>(null)
  const { isLoading, load } = useLoading(true)
  const [isScanning, setIsScanning] = useState(false)
  const [text, setText] = useState("")
  const [added, setAdded] = useState<Product>()

  useShown(() => void load(productSelectionStore.getAndSaveProducts))
  // The effect does nothing but hand back resetStore as its cleanup, so the reset runs when the
  // screen unmounts and not when it opens.
  useEffect(() => productSelectionStore.resetStore, [productSelectionStore])

  // Deferred, so that typing stays fast while a long catalogue is filtered.
  const wanted = searchable(useDeferredValue(text))
  // The set spares a walk through the selection for every product. An empty search text is
  // contained in any string, so it excludes nothing: with products a, b and c, of which b is
  // selected, a and c are shown.
  const shown = useMemo(() => {
    const taken = new Set(selectedProducts.map(({ product }) => product))
    return products.filter(({ _id, searchText }) => !taken.has(_id) && searchText.includes(wanted))
  }, [products, selectedProducts, wanted])

  const select = async (answer: Answer) => {
    // A rejected answer has already raised its alert inside the check. Returning here leaves the
    // sheet open with what was entered.
    if (!added || !isSufficient(answer)) return
    const { _id, name, product_img } = added
    // The plain name is stored, not the one that renderName made for the row. A missing picture is
    // stored as null, not undefined.
    productSelectionStore.selectProduct({
      product: _id,
      product_name: name,
      ...answer,
      product_img: product_img ?? null,
    })
    // The sheet belongs to this screen, so it is hidden before the screen is left. The product is
    // already handed to the store by then.
    await sheet.current?.hide()
    goBack()
  }

  return (
    <View style={styles.screen}>
      <ScreenHeader>
        <TextInputSearch
          placeholder={translate("common.saleSearch")}
          value={text}
          onChangeText={setText}
          style={styles.search}
        />
        <IconButton
          icon="barcode-outline"
          label={translate("formDetails.scanBarcode")}
          color={itemStatusTint}
          onPress={() => setIsScanning(!isScanning)}
          style={styles.scan}
        />
      </ScreenHeader>
      {isLoading && products.length === 0 ? (
        <PlaceholderRows />
      ) : (
        <LongList
          data={shown}
          question={text}
          keyExtractor={({ _id }) => _id}
          renderItem={({ item }) => (
            <ProductRow
              name={renderName(item.name, item.local_name)}
              image={item.product_img}
              onPress={() => {
                // The sheet isn't told which product it asks about; select takes it from this
                // state when the answer arrives.
                setAdded(item)
                sheet.current?.show()
              }}
            />
          )}
          ListEmptyComponent={NoProducts}
          contentContainerStyle={{ paddingBottom: bottom }}
        />
      )}
      <ProductSelectionActionSheet
        actionSheetRef={sheet}
        buttonTx="productSelection.add"
        onPress={(answer) => void select(answer)}
      />
      {isScanning && (
        <BarCode
          hideMe={() => setIsScanning(false)}
          onBarCodeDeceted={(code) => {
            // The code is treated as if it had been typed: it narrows the list, and the product
            // still has to be tapped.
            setText(searchedBarcode(code))
            setIsScanning(false)
          }}
        />
      )}
    </View>
  )
})

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: color.background },
  search: { flex: 1, marginVertical: 0 },
  scan: { marginEnd: 8 },
})

import { type RouteProp, useRoute } from "@react-navigation/native"
import { observer } from "mobx-react-lite"
import { useDeferredValue, useEffect, useMemo, useRef, useState } from "react"
import { StyleSheet, View } from "react-native"
import { BarCode } from "../../../components/bar-code"
import type { SheetHandle } from "../../../components/bottom-sheet"
import { useLoading } from "../../../components/loading"
import { PlaceholderRows } from "../../../components/placeholder-rows"
import { translate } from "../../../i18n"
import { useShown, useStores } from "../../../models"
import { watchReachability } from "../../../platform/reachability"
import type { DocumentRoute } from "../../../sales/documents"
import { color } from "../../../theme"
import { searchedBarcode } from "../../../utils/barcodes"
import { BlockerUi } from "../blocker-ui"
import { useOwnDocument } from "../use-own-document"
import { useSalesSync } from "../use-sales-sync"
import { BasketButton } from "./basket-button"
import { findProducts, inOrder, inSubCategory } from "./catalogue-search"
import { CreditCheck } from "./credit-check"
import { ProductList } from "./product-list"
import { SearchHeader } from "./search-header"
import { type NamedSubCategory, SubCategoryActionSheet } from "./sub-category-action-sheet"

type Params = { readonly route: DocumentRoute }

/** The catalogue, in which the goods of a sales document are chosen. */
export const SalesScreen = observer(function SalesScreen() {
  const { route } = useRoute<RouteProp<{ salesScreen: Params }>>().params
  const { networkInfoStore, salesStore, settingsStore } = useStores()
  const tint = color[route]
  // For an invoice and its return, the checkout has set up the basket, and uses it afterwards.
  const hasOwnBasket = route !== "salesInvoice" && route !== "salesReturn"

  const { isLoading, load } = useLoading(true)
  const begin = useOwnDocument(route)
  useShown(() => {
    if (!begin()) return void salesStore.getProductsByKey()
    void load(async () => {
      await salesStore.getProductsByKey()
      if (hasOwnBasket || !salesStore.shownKey) await salesStore.setupBasket()
    })
  })
  useEffect(
    () => () => {
      if (hasOwnBasket) salesStore.resetStore()
    },
    [salesStore, hasOwnBasket],
  )

  const [isReachable, setIsReachable] = useState(false)
  useEffect(() => watchReachability(setIsReachable), [])

  // Deferred, so that typing stays fast while a long catalogue is filtered.
  const [searchTerm, setSearchTerm] = useState("")
  const [subCategory, setSubCategory] = useState<NamedSubCategory>()
  const [isSubCategoryShown, setIsSubCategoryShown] = useState(false)
  const text = useDeferredValue(searchTerm)
  const catalogue = useMemo(() => inOrder(salesStore.products), [salesStore.products])
  const shown = useMemo(
    () =>
      isSubCategoryShown && subCategory
        ? inSubCategory(catalogue, subCategory)
        : findProducts(catalogue, text),
    [catalogue, isSubCategoryShown, subCategory, text],
  )
  const search = (wanted: string) => {
    setSearchTerm(wanted)
    setIsSubCategoryShown(false)
  }
  /**
   * A new key mounts the field again, so that it shows a text that wasn't typed, such as a scanned barcode.
   */
  const [fieldNumber, setFieldNumber] = useState(0)
  const beginSearch = (wanted: string) => {
    search(wanted)
    setFieldNumber(fieldNumber + 1)
  }

  const subCategories = useRef<SheetHandle>(null)
  const openSubCategories = async (section: number) => {
    await salesStore.getSubCategoriesByCategoryId(shown[section]?.data[0]?.category?._id ?? "")
    subCategories.current?.show()
  }

  const [isScanning, setIsScanning] = useState(false)
  const { askToSync, syncOverlay } = useSalesSync()
  const lines = salesStore.invoice[salesStore.kind.lines]
  const { isPromotion, kind } = salesStore
  return (
    <View style={styles.screen}>
      <SearchHeader
        key={fieldNumber}
        color={tint}
        searchTerm={searchTerm}
        onSearchTermChange={search}
        onClear={() => beginSearch("")}
        showHideBarCode={() => setIsScanning(!isScanning)}
        isPromotion={isPromotion}
        _handlePressOnSync={route === "salesOrder" ? askToSync : undefined}
      />
      {isLoading ? (
        <PlaceholderRows tabs={6} />
      ) : (
        <>
          <ProductList
            productList={shown}
            question={isSubCategoryShown ? (subCategory?._id ?? "") : text}
            color={tint}
            onPressSubCategories={openSubCategories}
          />
          <SubCategoryActionSheet
            actionSheetRef={subCategories}
            options={salesStore.subCategories}
            searchForSubCategory={(entry) => {
              setSubCategory(entry)
              setIsSubCategoryShown(true)
            }}
            selectedSubCategory={subCategory?._id ?? "all"}
            color={tint}
          />
          <BasketButton
            color={tint}
            darkerColor={color[`${route}Darker`]}
            currency={settingsStore.salesSetting.currency ?? ""}
            productCount={lines.length}
            total={salesStore.invoice[`${kind.totals}total`]}
          />
          <CreditCheck />
        </>
      )}
      {isScanning && (
        <BarCode
          onBarCodeDeceted={(code) => {
            setIsScanning(false)
            beginSearch(searchedBarcode(code))
          }}
          hideMe={() => setIsScanning(false)}
        />
      )}
      {syncOverlay}
      <BlockerUi
        isPromotion={isPromotion}
        isConnected={networkInfoStore.isConnected || isReachable}
        title={translate("promotionScreen.internetError")}
      />
    </View>
  )
})

const styles = StyleSheet.create({ screen: { flex: 1, backgroundColor: color.background } })

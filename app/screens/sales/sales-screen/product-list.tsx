import { observer } from "mobx-react-lite"
import { useCallback, useMemo, useRef, useState } from "react"
import type { SheetHandle } from "../../../components/bottom-sheet"
import { useStores } from "../../../models"
import { showFailure } from "../../../utils"
import type { Product } from "./awsome-product"
import type { Catalogue } from "./catalogue-search"
import { ProductActionSheet } from "./product-action-sheet"
import type { Promotion } from "./product-action-sheet/product-promotions"
import { SalesList } from "./sales-list"

type ProductListProps = {
  productList: Catalogue
  /** The text or the sub-category by which the products were found. */
  question: string
  color: string
  onPressSubCategories: (section: number) => void
}

/** The catalogue, and the sheet of the chosen product. */
export const ProductList = observer(function ProductList({
  productList,
  question,
  color,
  onPressSubCategories,
}: ProductListProps) {
  const { mapStore, networkInfoStore, representativeStore, salesStore } = useStores()
  const { invoice, kind } = salesStore
  const sheet = useRef<SheetHandle>(null)
  const [open, setOpen] = useState<{ product: Product; scale: boolean }>()
  const [promotions, setPromotions] = useState<readonly Promotion[]>([])
  /** The product that was pressed last: after several quick presses, only this one opens. */
  const wanted = useRef<string>(undefined)

  const onProductSelected = useCallback(
    async (product: Product, scale: boolean) => {
      const { _id } = product
      wanted.current = _id
      try {
        await salesStore.getProductVariants(_id)
        if (wanted.current !== _id) return
        setOpen({ product, scale })
        salesStore.updateSelectedProductId(_id)
        sheet.current?.show()

        // Only the back office knows the promotions. The strip above shows that there is no network.
        if (!networkInfoStore.isConnected) return
        const client_id = mapStore.selectedClient?.client_id
        const { modules } = representativeStore.repData
        const arePromotionsKnown = modules.some((name) => name?.toLowerCase() === "promotion")
        if (!arePromotionsKnown || !client_id || salesStore.basketStructure !== "invoice") return
        const found = await salesStore.getPromotionsForProduct({ product: [_id], client_id, expired: false })
        if (wanted.current === _id) setPromotions(found)
      } catch (error) {
        // After another product was pressed, the error would seem to concern that one.
        if (wanted.current === _id) showFailure(error)
      }
    },
    [mapStore, networkInfoStore, representativeStore, salesStore],
  )

  // Read from the store, since the back office can change the product while its sheet is open.
  const product = useMemo(() => {
    const same = ({ _id }: Product) => _id === open?.product._id
    for (const { data } of salesStore.products) {
      const found = data.find(same)
      if (found) return found
    }
    return open?.product
  }, [salesStore.products, open])

  const close = () => {
    wanted.current = undefined
    setPromotions([])
    salesStore.updateSelectedProductId(null)
  }

  return (
    <>
      <SalesList
        products={productList}
        question={question}
        basket={invoice[kind.lines]}
        frozenBy={kind.frozenBy}
        color={color}
        onPressSubCategories={onPressSubCategories}
        onProductSelected={onProductSelected}
      />
      <ProductActionSheet
        product={product}
        scale={open?.scale ?? false}
        searched={question}
        productPromotions={promotions}
        actionSheetRef={sheet}
        onClose={close}
        color={color}
      />
    </>
  )
})

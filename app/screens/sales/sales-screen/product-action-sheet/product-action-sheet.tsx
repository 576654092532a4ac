import { type Ref, useState } from "react"
import { useWindowDimensions } from "react-native"
import { BottomSheet, type SheetHandle } from "../../../../components/bottom-sheet"
import { color } from "../../../../theme"
import { ProductForm, type ProductFormProps } from "./product-form"
import type { Reason } from "./return-reason"

type ProductActionSheetProps = Omit<ProductFormProps, "lastReason" | "onReason" | "product"> & {
  product: ProductFormProps["product"] | undefined
  actionSheetRef: Ref<SheetHandle>
  onClose: () => void
}

/** The sheet in which a product of the catalogue is added to the basket. */
export const ProductActionSheet = ({
  product,
  actionSheetRef,
  onClose,
  ...form
}: ProductActionSheetProps) => {
  const { height } = useWindowDimensions()
  // Kept for the next product, since several goods are often returned for the same reason.
  const [lastReason, setLastReason] = useState<Reason>()
  return (
    <BottomSheet
      id="productActionSheet"
      ref={actionSheetRef}
      containerStyle={{ height: height / 1.1, backgroundColor: color.light }}
      gestureEnabled
      bounceOnOpen
      indicatorColor={form.color}
      onClose={onClose}
    >
      {product && (
        <ProductForm {...form} product={product} lastReason={lastReason} onReason={setLastReason} />
      )}
    </BottomSheet>
  )
}

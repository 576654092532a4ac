import { memo, useCallback, useMemo } from "react"
import { StyleSheet, useWindowDimensions, View } from "react-native"
import { Text } from "../../../components/text"
import { color } from "../../../theme"
import { AwsomeProduct, type Product } from "./awsome-product"
import type { Catalogue } from "./catalogue-search"
import { SectionList } from "./section-list"

type BasketLine = { readonly variant: { readonly product_id: string }; readonly base_unit_qty: number }

type SalesListProps = {
  products: Catalogue
  /** The text or the sub-category by which the products were found. */
  question: string
  basket: readonly BasketLine[]
  /** The field that marks products as not for sale in this document. */
  frozenBy?: "frozen_pre_sales" | "frozen_sales"
  color: string
  onPressSubCategories: (section: number) => void
  onProductSelected: (product: Product, scale: boolean) => void
}

/** How much of each product a basket holds, in base units. */
const countProducts = (basket: readonly BasketLine[]) => {
  const counts = new Map<string, number>()
  for (const { variant, base_unit_qty } of basket) {
    counts.set(variant.product_id, (counts.get(variant.product_id) ?? 0) + base_unit_qty)
  }
  return counts
}

/** The products by category. */
export const SalesList = memo(function SalesList({
  products,
  question,
  basket,
  frozenBy,
  color: tint,
  onPressSubCategories,
  onProductSelected,
}: SalesListProps) {
  const { width, height } = useWindowDimensions()
  const inBasket = useMemo(() => countProducts(basket), [basket])
  const renderItem = useCallback(
    (product: Product) => (
      <AwsomeProduct
        product={product}
        isFrozen={frozenBy !== undefined && product[frozenBy] === true}
        howMany={inBasket.get(product._id) ?? 0}
        color={tint}
        _onProductSelected={onProductSelected}
      />
    ),
    [frozenBy, inBasket, tint, onProductSelected],
  )
  return (
    <SectionList
      sections={products}
      question={question}
      keyOf={({ _id }) => _id}
      renderItem={renderItem}
      ListEmptyComponent={
        <View style={[styles.empty, { width, height: height / 2 }]}>
          <Text tx="salesOrderScreen.NoProducts" />
        </View>
      }
      color={tint}
      onPressSubCategories={onPressSubCategories}
    />
  )
})

const styles = StyleSheet.create({
  empty: { alignItems: "center", justifyContent: "center", backgroundColor: color.background },
})

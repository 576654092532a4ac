import { observer } from "mobx-react-lite"
import { useRef, useState } from "react"
import { StyleSheet, View } from "react-native"
import { type SheetHandle, SheetManager, SheetScrollView } from "../../../../components/bottom-sheet"
import { Button } from "../../../../components/button"
import { useLoading } from "../../../../components/loading"
import { type TxKey, translate } from "../../../../i18n"
import { useStores } from "../../../../models"
import { isForbiddenGift } from "../../../../sales/limits"
import { color } from "../../../../theme"
import { currencyFormat, readNumber, showAlert, showToast } from "../../../../utils"
import { Section } from "../../section"
import type { Product } from "../awsome-product"
import { MeasureUnitList } from "./measure-unit-list"
import { ProductItem } from "./product-item"
import { ProductPromotions, type Promotion } from "./product-promotions"
import { QuantityControl } from "./quantity-control"
import { type Reason, ReturnReason } from "./return-reason"
import { SalesComments } from "./sales-comments"
import { useWarehouseStock } from "./use-warehouse-stock"
import { useWorkingLine } from "./use-working-line"
import { VariantSection } from "./variant-section"

export type ProductFormProps = {
  product: Product
  /** Whether the picture is shown large. */
  scale: boolean
  /** The text or barcode that was searched: the barcode of a variant selects that variant. */
  searched: string
  productPromotions: readonly Promotion[]
  color: string
  lastReason: Reason | undefined
  onReason: (reason: Reason | undefined) => void
}

const warn = (message: TxKey) =>
  showAlert({ title: translate("common.warning"), message: translate(message), cancelable: true })

/** The variant, quantity and other details with which a product is added to the basket. */
export const ProductForm = observer(function ProductForm({
  product,
  scale,
  searched,
  productPromotions,
  color: tint,
  lastReason,
  onReason,
}: ProductFormProps) {
  const { representativeStore, salesStore, settingsStore } = useStores()
  const { assignedMainWarehouse, permissions } = representativeStore.repData
  const { basketStructure, measureUnits, returnReasons } = salesStore
  const currency = settingsStore.salesSetting.currency ?? ""
  const working = useWorkingLine(searched.trim())
  const { isFromVan, selected } = working
  const [stock, askForStock] = useWarehouseStock(selected?.variant.variant_id)
  const [note, setNote] = useState("")
  const [reason, setReason] = useState<Reason>()
  const { isLoading: isAdding, load } = useLoading()
  const promotions = useRef<SheetHandle>(null)

  const isSold = basketStructure === "invoice"
  const hasReason = basketStructure === "return" && returnReasons.length > 0

  const add = async () => {
    const line = working.finish()
    const family = product.measureunit_family
    if (hasReason && !permissions.repCanSkipReturnReason && !reason)
      return warn("salesOrderVariantsScreen.repCanSkipReturnReason")
    if (family.length && !family.includes(line?.measureunit._id ?? ""))
      return warn("salesOrderVariantsScreen.youMustAddMeasureUnit")
    if (!line) return
    if (isSold && isForbiddenGift(line, permissions))
      return showToast(translate("salesOrderScreen.repCanSellZeroProductPrice"), null, 1500, "info")

    const wasSigned = salesStore.signature !== ""
    const hide = () => SheetManager.hide("productActionSheet")
    // The phone alone prices this line, which takes no time, so the sheet can close first.
    const isHiddenFirst = working.isWhole
    if (isHiddenFirst) await hide()
    await load(async () => {
      await salesStore.addToBasket({ ...line, note, ...(reason && { return_reason: reason._id }) })
      if (wasSigned) showToast(translate("salesOrderScreen.signatureReset"), null, 3000, "warning")
    })
    // The sheet may be open for the next product by now.
    if (!isHiddenFirst && salesStore.selectedProductId === product._id) await hide()
  }

  const isLocked = isFromVan && !!selected && (working.inVan <= 0 || selected.qty <= 0)
  const isEmptied = working.typedQuantity !== undefined && !readNumber(working.typedQuantity)
  return (
    <>
      <SheetScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={styles.content}>
        <ProductItem
          product={product}
          scale={scale}
          productPromotionsCount={productPromotions.length}
          onPressPromotions={() => promotions.current?.show()}
        />
        <VariantSection
          variants={working.lines}
          selectedVariantId={selected?._id}
          updateSelectedVariant={working.select}
          repCanEditProductPrice={
            permissions.repCanEditProductPrice && basketStructure !== "load" && basketStructure !== "unload"
          }
          priceEdit={working.priceEdit}
          setPriceEdit={working.setPriceEdit}
          endPriceEdit={working.endPriceEdit}
          restorePrice={working.restorePrice}
          currency={currency}
          color={tint}
        />
        <Section titleTx="salesOrderVariantsScreen.measureUnit">
          <MeasureUnitList
            measureUnits={measureUnits}
            measureunit_family={product.measureunit_family}
            selectedMeasureUnit={selected?.measureunit._id}
            updateSelectedMeasureUnit={working.updateMeasureUnit}
            color={tint}
          />
        </Section>
        {hasReason && (
          <ReturnReason
            reasons={returnReasons}
            chosen={reason}
            lastChosen={lastReason}
            onChoose={(chosen) => {
              setReason(chosen)
              onReason(chosen)
            }}
            color={tint}
          />
        )}
        <Section titleTx="salesOrderVariantsScreen.note">
          <SalesComments addNoteToVariant={setNote} color={tint} />
        </Section>
      </SheetScrollView>

      <View style={styles.bar}>
        {selected && (
          <QuantityControl
            line={selected}
            isFromVan={isFromVan}
            inVan={working.inVan}
            isWhole={working.isWhole}
            isTooMuch={working.isTooMuch}
            isOrdered={isSold && !isFromVan && !!assignedMainWarehouse}
            repCanReadStock={permissions.repCanReadStock}
            stock={stock}
            getProductInventoryByVariant={askForStock}
            updateVariantQuantity={working.step}
            currentQuantity={working.typedQuantity}
            setCurrentQuantity={working.setTypedQuantity}
            assignVariantQuantity={working.assignQuantity}
            color={tint}
          />
        )}
        <Button
          text={`${translate("salesOrderScreen.addToBasket")} (${currencyFormat(working.total, currency)})`}
          color={isLocked || isEmptied ? color.disabled : tint}
          disabled={isLocked || isAdding || !working.isReadable}
          isBusy={isAdding}
          onPress={add}
          style={styles.add}
        />
      </View>
      <ProductPromotions sheet={promotions} promotions={productPromotions} />
    </>
  )
})

const styles = StyleSheet.create({
  content: { gap: 16, padding: 16 },
  bar: {
    gap: 12,
    paddingHorizontal: 16,
    paddingTop: 8,
    paddingBottom: 16,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: color.lighterGrey,
    backgroundColor: color.light,
  },
  add: { alignSelf: "center", width: 300, maxWidth: "100%", borderRadius: 30 },
})

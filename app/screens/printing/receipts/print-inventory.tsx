import { memo } from "react"
import { StyleSheet, View } from "react-native"
import { quantityText } from "../../../components/quantity-stepper"
import { Block, Cell, Line, Receipt, Row, rowNumber, Title } from "../../../components/receipt"
import type { RootStore } from "../../../models"
import { color, typography } from "../../../theme"
import { getFormattedDate, isolated } from "../../../utils"

type PrintInventoryProps = {
  inventoryList: RootStore["salesStore"]["productInventories"]
  /** When the stock was last received, if the back office couldn't send it now. */
  stockOf?: number
  repName?: string | null
}

const timeText = (time: number) => getFormattedDate(time, "YYYY-MM-DD h:mm A", "paper")

/** The stock of the van, with room for signatures. */
export const PrintInventory = memo(function PrintInventory({
  inventoryList,
  stockOf,
  repName,
}: PrintInventoryProps) {
  return (
    <Receipt>
      <Title tx="inventoryReportScreen.title" size={25} style={styles.semiBold} />
      <Block>
        <Line tx="inventoryReportScreen.date" joint=": " text={timeText(Date.now())} />
        {stockOf && <Line tx="inventoryReportScreen.stockOf" joint=": " text={timeText(stockOf)} />}
        <Line tx="inventoryReportScreen.repName" isSingle joint=": " text={repName} />
      </Block>
      <Row style={styles.dashedBelow}>
        <Line tx="inventoryReportScreen.productName" size={20} />
        <Line tx="inventoryReportScreen.sku" size={20} />
        <Line tx="inventoryReportScreen.qty" size={20} />
      </Row>
      {inventoryList.map(({ product_name, variant_name, product_sku, qty }, index) => (
        <View key={index}>
          <Block>
            <Line
              size={20}
              text={`${rowNumber(index + 1)}${isolated(product_name ?? "")} - ${isolated(variant_name ?? "")}`}
            />
          </Block>
          <Row>
            <Cell width={0} text="" />
            <Cell text={product_sku || "-"} />
            <Cell width={50} style={styles.quantity} text={quantityText(Number(qty))} />
          </Row>
        </View>
      ))}
      <Block style={[styles.dashedBelow, styles.end]} />
      <Row style={styles.signature}>
        <Line tx="inventoryReportScreen.signature" joint=":" />
        <View style={[styles.dashedBelow, styles.half]} />
      </Row>
    </Receipt>
  )
})

const styles = StyleSheet.create({
  semiBold: { fontFamily: typography.thin },
  dashedBelow: { borderBottomWidth: 2, borderStyle: "dashed", borderColor: color.dark },
  quantity: { textAlign: "right" },
  end: { marginVertical: 30 },
  signature: { paddingBottom: 60 },
  half: { width: "50%" },
})

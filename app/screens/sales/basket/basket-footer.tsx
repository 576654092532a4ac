import dayjs from "dayjs"
import { observer } from "mobx-react-lite"
import { type ReactNode, type Ref, useState } from "react"
import { StyleSheet, useColorScheme, View } from "react-native"
import { AmountRows } from "../../../components/amount-rows"
import { DateTimePicker } from "../../../components/date-time-picker"
import { ListMediaImages } from "../../../components/list-media-images"
import { Pressable } from "../../../components/pressable"
import { Text } from "../../../components/text"
import { type TxKey, translate } from "../../../i18n"
import { useStores } from "../../../models"
import { color, typography } from "../../../theme"
import { getFormattedDate } from "../../../utils"
import { type CommentHandle, DocumentComment } from "../document-comment"
import { Section } from "../section"

const labels = [
  "salesOrderCartScreen.SubTotal",
  "salesOrderCartScreen.DiscountAmount",
  "salesOrderCartScreen.TaxableSubtotal",
  "salesOrderCartScreen.SaleTax",
  "salesOrderCartScreen.TotalAmount",
] as const

type BasketFooterProps = {
  color: string
  comment: Ref<CommentHandle>
  openCamera: () => void
}

/** The totals of the basket, with the dates, comment and photos of the document. */
export const BasketFooter = observer(function BasketFooter({
  color: tint,
  comment,
  openCamera,
}: BasketFooterProps) {
  const { salesStore } = useStores()
  const { invoice, kind, media } = salesStore
  const { delivery_date, due_date } = invoice
  const [isDateAsked, setIsDateAsked] = useState(false)
  const isDark = useColorScheme() === "dark"
  const isOrder = kind.type === "proforma"
  return (
    <View style={styles.footer}>
      <Section titleTx="salesOrderCartScreen.Summary">
        <Row tx="salesOrderCartScreen.itemsCount">
          <Text style={styles.value}>{invoice[kind.lines].length}</Text>
        </Row>
        <AmountRows document={invoice} prefix={kind.totals} labels={labels} currency={invoice.currency} />
        <Row tx="salesOrderCartScreen.deliveryDate">
          <Pressable role="button" onPress={() => setIsDateAsked(true)} style={styles.date}>
            <Text style={[styles.dateText, { color: tint }]}>
              {delivery_date || translate("salesOrderCartScreen.SelectDate")}
            </Text>
          </Pressable>
        </Row>
        <Row tx="salesOrderCartScreen.DueDate">
          <Text style={[styles.dateText, { color: tint }]}>
            {due_date || translate("salesOrderCartScreen.SelectDate")}
          </Text>
        </Row>
      </Section>
      <Section titleTx="salesOrderCartScreen.Comment">
        <DocumentComment ref={comment} placeholderTx="salesOrderCartScreen.addComment" />
      </Section>
      {isOrder && (
        <Section titleTx="assets.media">
          <ListMediaImages
            media={media}
            onChange={(items) => salesStore.updateMedia([...items])}
            onChangeCamera={openCamera}
            allowFromGallery
          />
        </Section>
      )}
      <DateTimePicker
        usePickerOnly
        showDatePicker={isDateAsked}
        hidePicker={() => setIsDateAsked(false)}
        closeAfterConfirm
        date={delivery_date ? dayjs(delivery_date).toDate() : undefined}
        minimumDate={new Date()}
        isDarkModeEnabled={isDark}
        onConfirm={(day) =>
          void salesStore.updateDeliveryDate(day ? getFormattedDate(day, "YYYY-MM-DD") : null)
        }
      />
    </View>
  )
})

const Row = ({ tx, children }: { tx: TxKey; children: ReactNode }) => (
  <View style={styles.row}>
    <Text tx={tx} style={styles.label} />
    {children}
  </View>
)

const styles = StyleSheet.create({
  footer: { gap: 24, padding: 16, paddingBottom: 32 },
  row: { flexDirection: "row", alignItems: "center", gap: 12, minHeight: 32 },
  label: { flex: 1, fontSize: 15, color: color.palette.MainDarkerGray },
  value: { fontSize: 15 },
  date: { justifyContent: "center", minHeight: 44 },
  dateText: { fontFamily: typography.bold, fontSize: 15 },
})

/*
 * Shows the day's money as a table with a column each for cash, check and credit. The rows are
 * described as data: each names its label and the fields of the report that fill its cells, and
 * `FinancialTable` looks them up and formats them. Heads and rows share `TableLine`, so their
 * columns line up.
 */
import { StyleSheet, View } from "react-native"
import { Text } from "../../../components/text"
import { type TxKey, translate } from "../../../i18n"
import type { EndOfDayFinancial } from "../../../models/reports-store/reports-store"
import { color } from "../../../theme"
import { figure } from "./figure"

/**
 * A dash is shown as it stands. Any other entry must be a field of the report, so the type check
 * catches a misspelled one.
 */
type Line = readonly [label: TxKey, ...fields: (keyof EndOfDayFinancial | "—" | "-")[]]

/**
 * Rows appear in this order. Each needs three entries after its label, in the order of `heads`;
 * the type doesn't enforce the number. The label is also the React key, so it may occur only once.
 */
const lines: readonly Line[] = [
  ["endOfDayReportScreen.startingBalance", "startCash", "startCheck", "-"],
  ["endOfDayReportScreen.settlements", "CashSettlement", "CheckSettlement", "-"],
  ["endOfDayReportScreen.payments", "paymentCash", "paymentCheck", "-"],
  ["endOfDayReportScreen.adjustments", "adjustedCash", "adjustedCheck", "adjustedCredit"],
  ["endOfDayReportScreen.sales", "—", "—", "total"],
  ["endOfDayReportScreen.returns", "—", "—", "returnTotal"],
  ["endOfDayReportScreen.endingBalance", "endCash", "endCheck", "-"],
]
/**
 * The first head stands above the labels, the others above the three figures.
 */
const heads = [
  "endOfDayReportScreen.activity",
  "endOfDayReportScreen.cash",
  "endOfDayReportScreen.check",
  "endOfDayReportScreen.credit",
] as const

/** The money that came in and went out on the day. */
export const FinancialTable = ({ financial }: { financial: EndOfDayFinancial }) => (
  <View>
    <TableLine cells={heads.map((head) => translate(head))} isHead />
    {lines.map(([label, ...fields]) => (
      <TableLine
        key={label}
        cells={[
          translate(label),
          ...fields.map((field) => (field === "—" || field === "-" ? field : figure(financial[field]))),
        ]}
      />
    ))}
  </View>
)

/** Shrinks long numbers, such as millions in Iraqi dinars, so that they stay on one line. */
const narrow = ({ length }: string) => length > 9 && { fontSize: 126 / length }

/**
 * Only figures are narrowed, not labels or heads. Up to 9 characters keep the size 14, which is
 * 126 / 9, so the size shrinks without a jump: 12 characters get 10.5.
 */
const TableLine = ({ cells, isHead }: { cells: string[]; isHead?: boolean }) => (
  <View style={[styles.line, isHead && styles.head]}>
    {cells.map((cell, column) => (
      <Text
        key={column}
        style={[
          column === 0 ? styles.label : styles.figure,
          isHead ? styles.bold : column > 0 && narrow(cell),
        ]}
      >
        {cell}
      </Text>
    ))}
  </View>
)

const styles = StyleSheet.create({
  line: {
    flexDirection: "row",
    alignItems: "center",
    gap: 8,
    minHeight: 44,
    paddingHorizontal: 16,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: color.line,
  },
  head: { backgroundColor: color.greyBackground },
  label: { flex: 4, fontSize: 14, lineHeight: 20 },
  figure: { flex: 3, fontSize: 14, lineHeight: 20, textAlign: "right" },
  bold: { fontWeight: "bold" },
})

import { StyleSheet, View } from "react-native"
import { Icon } from "../../../components/icon"
import { Pressable } from "../../../components/pressable"
import { Text } from "../../../components/text"
import { translate } from "../../../i18n"
import { useStores } from "../../../models"
import type { BasketLine } from "../../../sales/line"
import type { Returned } from "../../../sales/returned-document"
import { color, typography } from "../../../theme"
import { currencyFormat, showAlert } from "../../../utils"

/** Shows the whole text, which may be cut off in its row. */
const showWhole = (message: string) => () => showAlert({ message })

type ReturnedLineProps = {
  line: BasketLine
  currency?: string
  /** How much of the line is returned. */
  returned: Returned | undefined
  /** Whether all of the line was returned before. */
  disabled: boolean
  onPress: () => void
}

/** A line of an issued invoice, which can be returned as a whole or in part. */
export const ReturnedLine = ({ line, currency, returned, disabled, onPress }: ReturnedLineProps) => {
  const { variant, qty, measureunit, lineTotalAfterDeduction } = line
  const { product, variant: variantName } = useStores().salesStore.namesOf(variant)
  const sold = `x${qty} ${measureunit.name ?? ""}`
  const back = returned && `x${returned.qty} ${returned.measureunit.name ?? ""}`
  return (
    <View style={styles.row}>
      <Pressable
        role="checkbox"
        aria-label={`${product} ${variantName}`}
        aria-checked={!!returned}
        disabled={disabled}
        onPress={onPress}
        style={styles.box}
      >
        <Icon
          name={returned ? "checkbox" : "square-outline"}
          size={26}
          color={disabled ? color.lightGray : color.success}
        />
      </Pressable>
      <View style={styles.texts}>
        <Text numberOfLines={2} style={styles.name} onPress={showWhole(`${product} ${sold}`)}>
          {`${product} `}
          <Text style={styles.strong}>{`(${sold})`}</Text>
        </Text>
        <Text numberOfLines={1} style={styles.variant} onPress={showWhole(variantName)}>
          {variantName}
        </Text>
      </View>
      <View style={styles.end}>
        <Text style={styles.strong}>{currencyFormat(lineTotalAfterDeduction, currency)}</Text>
        {back && (
          <Text numberOfLines={1} style={styles.badge} onPress={showWhole(back)}>
            {`${translate("returnScreen.return")} `}
            <Text style={[styles.badge, styles.badgeQuantity]}>{back}</Text>
          </Text>
        )}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: 4,
    minHeight: 72,
    paddingEnd: 16,
    paddingVertical: 8,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: color.line,
  },
  box: { width: 56, minHeight: 56, alignItems: "center", justifyContent: "center" },
  texts: { flex: 1, gap: 2 },
  name: { fontSize: 15, lineHeight: 22 },
  strong: { fontFamily: typography.bold, fontSize: 15 },
  variant: { fontSize: 13, lineHeight: 19, color: color.grey_600 },
  end: { alignItems: "flex-end", gap: 4, maxWidth: "40%" },
  badge: {
    overflow: "hidden",
    paddingHorizontal: 8,
    borderRadius: 10,
    backgroundColor: color.danger,
    fontSize: 12,
    lineHeight: 20,
    color: color.light,
  },
  badgeQuantity: { paddingHorizontal: 0, fontFamily: typography.bold },
})

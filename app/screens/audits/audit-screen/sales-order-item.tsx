import { memo } from "react"
import { StyleSheet, View } from "react-native"
import { Icon } from "../../../components/icon"
import { IconButton } from "../../../components/icon-button"
import { Pressable } from "../../../components/pressable"
import { Text } from "../../../components/text"
import { translate } from "../../../i18n"
import type { RootStore } from "../../../models"
import { color } from "../../../theme"
import { capitalize, leftToRight, renderName, showAlert } from "../../../utils"
import { ProductPicture } from "../product-picture"

type Product = RootStore["auditStore"]["products"][number]

type SalesOrderItemProps = {
  item: Product
  /** How many cards it has already. */
  cards?: number
  isSearch: boolean
  /** Called when the picture is pressed. */
  onPress: (product: Product) => void
  _onProductSelected: (product: Product) => void
}

const longName = 40
const nameOf = ({ name, local_name }: Product) => capitalize(renderName(name, local_name))
const showAll = (name: string) => showAlert({ message: name, cancelable: true })

/** A product of the audit. Those that were counted say so. */
export const SalesOrderItem = memo(function SalesOrderItem({
  item,
  cards = 0,
  isSearch,
  onPress,
  _onProductSelected,
}: SalesOrderItemProps) {
  const { barcode, description, name, product_img, sku } = item
  const shownName = nameOf(item)
  const isSearchable = isSearch && typeof description !== "string"
  return (
    <Pressable
      role="link"
      onPress={() => _onProductSelected(item)}
      style={({ pressed }) => [styles.row, pressed && styles.pressed]}
    >
      <Pressable
        role={product_img ? "button" : "img"}
        aria-label={shownName}
        disabled={!product_img}
        onPress={() => onPress(item)}
      >
        <ProductPicture name={name} address={product_img} />
      </Pressable>
      <View style={styles.body}>
        <View style={styles.line}>
          <Text numberOfLines={description === "" ? 3 : 1} style={styles.name}>
            {shownName}
          </Text>
          {description !== "" && shownName.length > longName && (
            <IconButton
              icon="information-circle-outline"
              label={shownName}
              onPress={() => showAll(shownName)}
            />
          )}
        </View>
        {!!description && (
          <Text numberOfLines={1} style={styles.note}>
            {description}
          </Text>
        )}
        {isSearchable && !!barcode && (
          <Text style={styles.note}>{translate("auditScreen.barcode") + leftToRight(barcode)}</Text>
        )}
        {isSearchable && !!sku && (
          <Text style={styles.note}>{translate("auditScreen.sku") + leftToRight(sku)}</Text>
        )}
      </View>
      {cards > 0 && (
        <View style={styles.done}>
          <Text tx="storeCheckScreen.completed" numberOfLines={1} style={styles.completed} />
          <View style={styles.badge}>
            <Text style={styles.count}>{cards}</Text>
          </View>
        </View>
      )}
      <Icon name="chevron-forward" size={20} color={color.grayChateau} />
    </Pressable>
  )
})

const styles = StyleSheet.create({
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    height: 92,
    paddingHorizontal: 16,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: color.line,
    backgroundColor: color.background,
  },
  pressed: { backgroundColor: color.greyBackground },
  body: { flex: 1 },
  line: { flexDirection: "row", alignItems: "center" },
  name: { flexShrink: 1, fontSize: 16, lineHeight: 22 },
  note: { fontSize: 13, lineHeight: 18, color: color.grey_600 },
  done: { alignItems: "center", gap: 4 },
  completed: { fontSize: 12, color: "#15803D" },
  badge: {
    minWidth: 24,
    height: 24,
    paddingHorizontal: 6,
    borderRadius: 12,
    alignItems: "center",
    justifyContent: "center",
    backgroundColor: "#15803D",
  },
  count: { fontSize: 13, lineHeight: 18, fontWeight: "bold", color: color.light },
})

/*
 * Draws one row of the audit's product list and offers up to three presses: the row selects the
 * product, the picture calls onPress, and the info button shows a long name in full. The picture
 * and the info button are siblings of the row, placed over it absolutely, so the row keeps space
 * free for them through the sizes declared near the end. The component holds no state and is
 * memoized, so what it shows depends on its props alone.
 */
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
  /**
   * Compared by reference by memo, as are the two handlers: a change made inside the same object
   * does not redraw the row by itself, and a handler created anew in each parent render defeats
   * the memo.
   */
  item: Product
  /** How many cards were filled for the product. */
  cards?: number
  /**
   * Adds the barcode and SKU lines, but only for a product whose description is not a string.
   */
  isSearch: boolean
  /** Called when the picture is pressed. */
  onPress: (product: Product) => void
  _onProductSelected: (product: Product) => void
}

/**
 * Counted in characters of the shown name, not measured on the screen: 40 still counts as short,
 * 41 is long.
 */
const longName = 40
const nameOf = ({ name, local_name }: Product) => capitalize(renderName(name, local_name))
const showAll = (name: string) => showAlert({ message: name, cancelable: true })

/**
 * A product of the audit, marked if it was counted. The other buttons are placed over the row, not in it:
 * screen readers can't reach a button inside another one.
 */
export const SalesOrderItem = memo(function SalesOrderItem({
  item,
  cards = 0,
  isSearch,
  onPress,
  _onProductSelected,
}: SalesOrderItemProps) {
  const { barcode, description, name, product_img, sku } = item
  const shownName = nameOf(item)
  // An empty description is a string too, so it hides the barcode and the SKU just as a filled one
  // does. Only null or undefined lets them appear.
  const isSearchable = isSearch && typeof description !== "string"
  // An empty description gives the name three lines, so no info button is offered. With a null or
  // filled description the name has one line: 50 characters then bring the button, 30 do not.
  const isCut = description !== "" && shownName.length > longName
  // Built once because two wrappers can hold it: a button when there is an address, otherwise a
  // hidden view that ignores touches, so that a press there reaches the row underneath.
  const picture = <ProductPicture name={name} address={product_img} size={pictureSize} />
  return (
    <View>
      <Pressable
        role="link"
        onPress={() => _onProductSelected(item)}
        style={({ pressed }) => [styles.row, pressed && styles.pressed]}
      >
        <View style={styles.body}>
          <Text numberOfLines={description === "" ? 3 : 1} style={styles.name}>
            {shownName}
          </Text>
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
        {isCut && <View style={styles.roomForInfo} />}
        <Icon name="chevron-forward" size={arrowSize} color={color.grayChateau} />
      </Pressable>
      {product_img ? (
        <Pressable role="button" aria-label={shownName} onPress={() => onPress(item)} style={styles.picture}>
          {picture}
        </Pressable>
      ) : (
        <View aria-hidden style={[styles.picture, styles.untouchable]}>
          {picture}
        </View>
      )}
      {isCut && (
        <IconButton
          icon="information-circle-outline"
          label={shownName}
          onPress={() => showAll(shownName)}
          style={styles.info}
        />
      )}
    </View>
  )
})

/**
 * These sizes tie the row to what lies over it. The texts start at 16 + 60 + 12 = 88, just after
 * the picture, and the picture's top is (92 - 60) / 2 = 16, which centres it.
 */
const padding = 16
const rowHeight = 92
const pictureSize = 60
const arrowSize = 20
/**
 * The spacer in the row is 44 - 12 = 32 wide, because adding it also adds one more gap of 12, 44
 * in all. The button begins 16 + 20 = 36 from the end, right beside the arrow, and fills exactly
 * that space. A change of the row's gap has to be made in the spacer as well.
 */
const infoWidth = 44

const styles = StyleSheet.create({
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    height: rowHeight,
    paddingStart: padding + pictureSize + 12,
    paddingEnd: padding,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: color.line,
    backgroundColor: color.background,
  },
  pressed: { backgroundColor: color.greyBackground },
  body: { flex: 1 },
  picture: { position: "absolute", top: (rowHeight - pictureSize) / 2, start: padding },
  untouchable: { pointerEvents: "none" },
  // Room for the info button between the texts and the arrow.
  roomForInfo: { width: infoWidth - 12 },
  info: { position: "absolute", top: 0, bottom: 0, end: padding + arrowSize, width: infoWidth },
  name: { fontSize: 16, lineHeight: 22 },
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

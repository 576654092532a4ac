/*
 * Draws the form for one inventory card: three numbers, an expiry date, a photo and a note. It has
 * no state: edits go straight out through the handlers, and the text fields are uncontrolled, so a
 * new value in the props does not replace what was typed. Redrawing is decided by isSame, which
 * compares the shown values and ignores the handlers. This works as long as a card's handlers
 * depend on nothing that changes between renders, such as on its id alone.
 */
import { memo } from "react"
import { StyleSheet, View } from "react-native"
import { Icon } from "../../../components/icon"
import { IconButton } from "../../../components/icon-button"
import { Photo } from "../../../components/photo"
import { Pressable } from "../../../components/pressable"
import { Text, TextInput } from "../../../components/text"
import { type TxKey, translate } from "../../../i18n"
import { color } from "../../../theme"
import { isUnreadable } from "../../../utils/money"

type ProductInventoryCardProps = {
  // The initial values of the fields. After that, each field keeps its own text.
  shelfQty: string
  /**
   * The numbers are kept as text, so that input that can't be read as a number is preserved and
   * can be marked.
   */
  shelfPrice: string
  storeQty: string
  note: string
  /**
   * An empty string means no date: the box then shows its title as a placeholder.
   */
  expDate: string
  image?: string
  /**
   * When false, the fields and the date are locked and the delete and retake buttons are gone, but
   * an existing photo can still be opened.
   */
  editable: boolean
  /**
   * Not among the values that isSame compares, so it should stay the same for as long as a card is
   * mounted: a change in it alone redraws nothing.
   */
  hideDeleteIcon: boolean
  onChangeShelfQty: (text: string) => void
  onChangeShelfPrice: (text: string) => void
  onChangeStoreQty: (text: string) => void
  onChangeNote: (text: string) => void
  handleExpDatePress: () => void
  handleDeletePress: () => void
  /**
   * Serves both the empty photo box and the retake button, so the new picture has to replace the
   * old one.
   */
  handleAddPhotoPress: () => void
  /**
   * Called only when there is a photo, with its address.
   */
  handleImagePress: (image: string) => void
}

/** The card is drawn again only when one of these changes. Its handlers do the same in each render. */
const shown = ["shelfPrice", "shelfQty", "storeQty", "expDate", "note", "image", "editable"] as const
/**
 * Going from "4" to "42" in shelfQty redraws the card; a new function for onChangeNote does not,
 * and the card goes on calling the one from its last drawing. A prop that becomes visible has to
 * be added to the list above.
 */
const isSame = (before: ProductInventoryCardProps, now: ProductInventoryCardProps) =>
  shown.every((name) => before[name] === now[name])

/** The count of a product in one place. */
export const ProductInventoryCard = memo(function ProductInventoryCard(card: ProductInventoryCardProps) {
  const { editable, expDate, image } = card
  // The photo box has three cases: with a photo it opens it, without one it asks for one if the
  // card is editable, and otherwise it is disabled.
  return (
    <View style={styles.card}>
      {editable && !card.hideDeleteIcon && (
        <IconButton
          icon="remove-circle"
          size={28}
          color={color.danger}
          label={translate("common.delete")}
          onPress={card.handleDeletePress}
          style={styles.remove}
        />
      )}
      <View style={styles.pair}>
        <NumberField
          tx="inventoryScreen.shelfQty"
          text={card.shelfQty}
          onChange={card.onChangeShelfQty}
          editable={editable}
        />
        <NumberField
          tx="inventoryScreen.shelfPrice"
          text={card.shelfPrice}
          onChange={card.onChangeShelfPrice}
          editable={editable}
        />
      </View>
      <View style={styles.pair}>
        <NumberField
          tx="inventoryScreen.storeQty"
          text={card.storeQty}
          onChange={card.onChangeStoreQty}
          editable={editable}
        />
        <View style={styles.field}>
          <Text tx="inventoryScreen.expDate" style={styles.title} />
          <Pressable
            role="button"
            aria-label={`${translate("inventoryScreen.expDate")} ${expDate}`}
            disabled={!editable}
            onPress={card.handleExpDatePress}
            style={[styles.box, styles.date]}
          >
            <Text style={!expDate && styles.placeholder}>
              {expDate || translate("inventoryScreen.expDate")}
            </Text>
          </Pressable>
        </View>
      </View>
      <View style={styles.photo}>
        <Pressable
          role="button"
          aria-label={translate(image ? "auditScreen.title" : "auditScreen.addPhoto")}
          disabled={!editable && !image}
          onPress={() => (image ? card.handleImagePress(image) : card.handleAddPhotoPress())}
          style={styles.picture}
        >
          {image ? (
            <Photo address={image} style={styles.picture} />
          ) : (
            <Icon name="add" size={30} color={color.grey_600} />
          )}
        </Pressable>
        <Text tx="auditScreen.addPhoto" style={styles.grow} />
        {!!image && editable && (
          <Pressable role="button" onPress={card.handleAddPhotoPress} style={styles.retake}>
            <Text tx="auditScreen.retake" style={styles.strong} />
          </Pressable>
        )}
      </View>
      <TextInput
        aria-label={translate("auditScreen.addNote")}
        placeholder={translate("auditScreen.addNote")}
        placeholderTextColor={color.palette.grey_500}
        multiline
        returnKeyType="done"
        defaultValue={card.note}
        onChangeText={card.onChangeNote}
        editable={editable}
        style={[styles.box, styles.note]}
      />
    </View>
  )
}, isSame)

type NumberFieldProps = { tx: TxKey; text: string; onChange: (text: string) => void; editable: boolean }

/**
 * The text serves twice. As defaultValue it matters only on mount, but the colour is worked out on
 * each drawing: what is typed goes to onChange, returns as new text and turns red if it is
 * unreadable. The numeric keyboard alone can't rule that out, since text can also be pasted.
 */
const NumberField = ({ tx, text, onChange, editable }: NumberFieldProps) => (
  <View style={styles.field}>
    <Text tx={tx} style={styles.title} />
    <TextInput
      aria-label={translate(tx)}
      placeholder={translate(tx)}
      placeholderTextColor={color.palette.grey_500}
      keyboardType="numeric"
      returnKeyType="done"
      defaultValue={text}
      onChangeText={onChange}
      editable={editable}
      style={[styles.box, isUnreadable(text) && styles.wrong]}
    />
  </View>
)

/**
 * The negative margins of the delete button take 16 off the height it claims in the card. The note
 * is styled by box and then note, so its height of 80 wins over 46. The picture style is used for
 * both the button and the photo in it, which keeps them the same size.
 */
const styles = StyleSheet.create({
  card: {
    gap: 12,
    marginHorizontal: 16,
    marginTop: 16,
    padding: 12,
    borderRadius: 12,
    backgroundColor: color.greyBackground,
  },
  remove: { alignSelf: "flex-end", marginVertical: -8 },
  pair: { flexDirection: "row", gap: 12 },
  field: { flex: 1, gap: 4 },
  title: { fontSize: 13, color: color.grey_600 },
  box: {
    height: 46,
    paddingHorizontal: 10,
    borderWidth: 1,
    borderColor: color.line,
    borderRadius: 8,
    fontSize: 16,
    backgroundColor: color.light,
  },
  wrong: { color: color.danger },
  date: { justifyContent: "center" },
  placeholder: { color: color.palette.grey_500 },
  photo: { flexDirection: "row", alignItems: "center", gap: 12 },
  picture: {
    width: 64,
    height: 64,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: 8,
    backgroundColor: color.lightGray,
  },
  grow: { flex: 1 },
  retake: { minHeight: 44, justifyContent: "center", paddingHorizontal: 8 },
  strong: { fontWeight: "bold" },
  note: { height: 80, paddingVertical: 10, textAlignVertical: "top" },
})

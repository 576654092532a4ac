/*
 * Draws one promotion as a card with its name and, if given, its description and end date. Whether
 * it reacts to a press depends on `promotionPress` alone: with it, the card is a link with an
 * arrow or a spinner; without it, the card is plain text.
 */
import { ActivityIndicator, StyleSheet, View } from "react-native"
import { Icon } from "../../../components/icon"
import { Pressable } from "../../../components/pressable"
import { Text } from "../../../components/text"
import { color, typography } from "../../../theme"
import { getFormattedDate } from "../../../utils"

type PromotionItemProps = {
  promotion_name: string
  promotion_description?: string
  expireDate?: string
  /** Without it, the promotion can only be read. */
  promotionPress?: () => void
  /** Whether the items of the promotion are being fetched. */
  loading?: boolean
  /**
   * Colours only the spinner, so it has no effect on a card that can't be pressed.
   */
  screenColor?: string
}

/**
 * `loading` counts only together with `promotionPress`, and it swaps the arrow for the spinner
 * without disabling the press. An empty description or date is left out like a missing one.
 */
export const PromotionItem = ({
  promotion_name,
  promotion_description,
  expireDate,
  promotionPress,
  loading,
  screenColor,
}: PromotionItemProps) => (
  <Pressable
    role={promotionPress ? "link" : undefined}
    disabled={!promotionPress}
    onPress={promotionPress}
    style={({ pressed }) => [styles.card, pressed && styles.pressed]}
  >
    <View style={styles.texts}>
      <Text numberOfLines={4} style={styles.name}>
        {promotion_name}
      </Text>
      {!!promotion_description && <Text style={styles.description}>{promotion_description}</Text>}
      {/* This text is English in both languages. */}
      {!!expireDate && (
        <Text style={styles.description}>{`Expire Date: ${getFormattedDate(expireDate, "YYYY-MM-DD")}`}</Text>
      )}
    </View>
    {promotionPress &&
      (loading ? (
        <ActivityIndicator size="small" color={screenColor} />
      ) : (
        <Icon name="chevron-forward" size={20} color={color.grayChateau} />
      ))}
  </Pressable>
)

/**
 * The height is a minimum, so a card with a long description grows instead of cutting it off.
 */
const styles = StyleSheet.create({
  card: {
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    minHeight: 100,
    marginHorizontal: 16,
    marginVertical: 8,
    padding: 16,
    borderWidth: 1,
    borderRadius: 10,
    borderColor: color.line,
  },
  pressed: { opacity: 0.6 },
  texts: { flex: 1, gap: 4 },
  name: { fontFamily: typography.bold, fontSize: 16, lineHeight: 23 },
  description: { fontSize: 14, lineHeight: 20, color: color.grey_600 },
})

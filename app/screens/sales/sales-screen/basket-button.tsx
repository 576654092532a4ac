import { memo } from "react"
import { StyleSheet, View } from "react-native"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import { inkOn } from "../../../components/button"
import { useNavigation } from "../../../components/navigating"
import { Pressable } from "../../../components/pressable"
import { Text } from "../../../components/text"
import { translate } from "../../../i18n"
import { useStores } from "../../../models"
import { color, shadows, typography } from "../../../theme"
import { currencyFormat } from "../../../utils"

type BasketButtonProps = {
  /** The colour of the document that is being made, and a darker shade of it. */
  color: string
  darkerColor: string
  currency: string
  /** How many lines the basket has, whatever their quantities. */
  productCount: number
  total: number
}

/** The content of the basket in short. A press opens the basket. */
export const BasketButton = memo(function BasketButton({
  color: tint,
  darkerColor,
  currency,
  productCount,
  total,
}: BasketButtonProps) {
  const navigation = useNavigation()
  const { salesStore } = useStores()
  const { bottom } = useSafeAreaInsets()
  const ink = inkOn(tint)
  return (
    <Pressable
      role="link"
      // The route of the present document, since the basket of another one may be open below.
      onPress={() => navigation.navigate("basket", { route: salesStore.kind.route, screenColor: tint })}
      style={({ pressed }) => [
        styles.button,
        { bottom: bottom + 24, backgroundColor: tint },
        pressed && styles.pressed,
      ]}
    >
      <View style={[styles.badge, { backgroundColor: darkerColor }]}>
        <Text style={styles.count}>{productCount}</Text>
      </View>
      <Text numberOfLines={1} style={[styles.text, { color: ink }]}>
        {`${translate("salesOrderScreen.basket")}: ${currencyFormat(total, currency)}`}
      </Text>
    </Pressable>
  )
})

const styles = StyleSheet.create({
  button: {
    position: "absolute",
    alignSelf: "center",
    flexDirection: "row",
    alignItems: "center",
    gap: 10,
    minWidth: 235,
    maxWidth: "90%",
    height: 50,
    paddingStart: 6,
    paddingEnd: 20,
    borderRadius: 25,
    boxShadow: shadows.floating,
  },
  pressed: { opacity: 0.8 },
  badge: {
    minWidth: 38,
    height: 38,
    alignItems: "center",
    justifyContent: "center",
    paddingHorizontal: 6,
    borderRadius: 19,
  },
  count: { fontFamily: typography.bold, fontSize: 16, color: color.light },
  text: { flexShrink: 1, fontFamily: typography.bold, fontSize: 16 },
})

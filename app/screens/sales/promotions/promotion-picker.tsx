import { type RouteProp, useRoute } from "@react-navigation/native"
import { useState } from "react"
import { FlatList, StyleSheet, View } from "react-native"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import { HeaderAction } from "../../../components/header-controls"
import { useLoading } from "../../../components/loading"
import { useNavigation } from "../../../components/navigating"
import { useReadable } from "../../../components/quantity-stepper"
import { ScreenHeader } from "../../../components/screen-header"
import { useSending } from "../../../components/sending"
import { Text } from "../../../components/text"
import { translate } from "../../../i18n"
import { useStores } from "../../../models"
import type { FreeItem } from "../../../models/sales-store/promotions"
import { color, typography } from "../../../theme"
import { showFailure } from "../../../utils"
import { BusyBox } from "../busy-box"
import { useBasketBeneath } from "../use-own-document"
import { FreeItemRow } from "./free-item-row"

type Params = {
  readonly screenColor: string
  readonly promotionId: string
  readonly promotionName: string
  readonly promotion_description?: string
  readonly additional_items: readonly FreeItem[]
}
const tellLong = (error: unknown) => showFailure(error, 10_000)

/**
 * Chooses the items that the client gets with a promotion. After each choice, the back office answers how
 * many are left of the others.
 */
export const PromotionPicker = () => {
  const { screenColor, promotionId, promotionName, promotion_description, additional_items } =
    useRoute<RouteProp<{ promotionPicker: Params }>>().params
  const navigation = useNavigation()
  const { salesStore } = useStores()
  const { bottom } = useSafeAreaInsets()
  useBasketBeneath()
  const [items, setItems] = useState(additional_items)
  const { isLoading, load } = useLoading()
  const { isSending, send } = useSending()
  const { isReadable, holdBack } = useReadable()

  const assignQuantity = (index: number, qty: number) => {
    // If the request fails, the quantity stays, and is sent again with the next choice.
    const chosen = items.map((item, place) => (place === index ? { ...item, qty } : item))
    setItems(chosen)
    return load(
      () => salesStore.getPromotionProducts(promotionId, chosen),
      (answer) => setItems(answer.additional_items),
      tellLong,
    )
  }

  const postAdditionalItems = () =>
    send(async () => {
      await salesStore.assignAdditionalItems(items)
      return () => navigation.navigate("basket", { route: salesStore.kind.route, screenColor })
    }, tellLong)

  return (
    <View style={styles.screen}>
      <ScreenHeader titleTx="salesOrderVariantsScreen.selectFreeVariants" tint={screenColor}>
        {HeaderAction(
          () => postAdditionalItems(),
          translate("common.save").toUpperCase(),
          { color: screenColor, fontFamily: typography.bold },
          !isReadable,
        )}
      </ScreenHeader>
      <View style={[styles.promotion, { borderColor: screenColor }]}>
        <Text role="heading" numberOfLines={2} style={styles.name}>
          {promotionName}
        </Text>
        <Text numberOfLines={2} style={styles.description}>
          {promotion_description}
        </Text>
      </View>
      <FlatList
        data={items}
        keyExtractor={(_, index) => `${index}`}
        renderItem={({ item, index }) => (
          <FreeItemRow
            item={item}
            color={screenColor}
            assignQuantity={(qty) => void assignQuantity(index, qty)}
            holdBack={holdBack}
          />
        )}
        keyboardShouldPersistTaps="handled"
        automaticallyAdjustKeyboardInsets
        contentContainerStyle={{ paddingBottom: bottom }}
      />
      <BusyBox isBusy={isLoading || isSending} color={screenColor} />
    </View>
  )
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: color.background },
  promotion: {
    justifyContent: "center",
    gap: 4,
    minHeight: 100,
    marginHorizontal: 16,
    marginBottom: 8,
    padding: 12,
    borderWidth: 1,
    borderRadius: 10,
  },
  name: { fontFamily: typography.bold, fontSize: 17, lineHeight: 25 },
  description: { fontSize: 14, lineHeight: 20, color: color.grey_600 },
})

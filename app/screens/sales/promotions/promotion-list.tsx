import { type RouteProp, useRoute } from "@react-navigation/native"
import { useState } from "react"
import { FlatList, StyleSheet, View } from "react-native"
import { useLoading } from "../../../components/loading"
import { useNavigation } from "../../../components/navigating"
import { ScreenHeader } from "../../../components/screen-header"
import { useStores } from "../../../models"
import type { Line } from "../../../sales/line"
import { color } from "../../../theme"
import { useBasketBeneath } from "../use-own-document"
import { NoPromotions } from "./no-promotions"
import { PromotionItem } from "./promotion-item"

type Note = NonNullable<Line["notes"]>[number]
type Params = { readonly screenColor: string; readonly promotions: readonly Note[] }

/** The promotions that a line of the basket could have. */
export const PromotionList = () => {
  const { screenColor, promotions } = useRoute<RouteProp<{ promotionList: Params }>>().params
  const navigation = useNavigation()
  const { salesStore } = useStores()
  useBasketBeneath()
  const [selectedID, setSelectedID] = useState("")
  const { isLoading, load } = useLoading()

  const promotionPress = ({ promotion_id, promotion_name, promotion_description }: Note) => {
    setSelectedID(promotion_id)
    return load(
      () => salesStore.getPromotionProducts(promotion_id),
      ({ additional_items }) =>
        navigation.navigate("promotionPicker", {
          screenColor,
          additional_items,
          promotionName: promotion_name,
          promotion_description,
          promotionId: promotion_id,
        }),
    )
  }

  return (
    <View style={styles.screen}>
      <ScreenHeader titleTx="promotionScreen.selectPromotions" tint={screenColor} />
      <FlatList
        data={promotions}
        keyExtractor={({ promotion_id }) => promotion_id}
        renderItem={({ item }) => (
          <PromotionItem
            promotion_name={item.promotion_name}
            promotion_description={item.promotion_description}
            expireDate={item.expires_at}
            promotionPress={() => promotionPress(item)}
            loading={isLoading && item.promotion_id === selectedID}
            screenColor={screenColor}
          />
        )}
        bounces={false}
        ListEmptyComponent={NoPromotions}
        ListFooterComponent={<View style={styles.footer} />}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: color.background },
  footer: { height: 50 },
})

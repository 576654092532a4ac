import { type RouteProp, useRoute } from "@react-navigation/native"
import { useEffect, useRef, useState } from "react"
import { FlatList, RefreshControl, StyleSheet, View } from "react-native"
import { PlaceholderRows } from "../../../components/placeholder-rows"
import { ScreenHeader } from "../../../components/screen-header"
import { type RootStore, useStores } from "../../../models"
import { color } from "../../../theme"
import { showFailure } from "../../../utils"
import { latestQuestion } from "../../../utils/latest-question"
import { NoPromotions } from "./no-promotions"
import { PromotionItem } from "./promotion-item"

type Page = Awaited<ReturnType<RootStore["salesStore"]["getAllPromotions"]>>
type Promotions = Page["data"]
const perPage = 10

/** What has moved from one page to the next meanwhile stands there once. */
const together = (...pages: readonly Promotions[]) => [
  ...new Map(pages.flat().map((promotion) => [promotion._id, promotion])).values(),
]

/** All that the client is offered, to be read. */
export const AllPromotionsList = () => {
  const { screenColor } = useRoute<RouteProp<{ allPromotionsList: { screenColor: string } }>>().params
  const { salesStore } = useStores()
  const [loaded, setLoaded] = useState<Promotions>([])
  const [loading, setLoading] = useState(true)
  const nextPage = useRef(1)
  const [questions] = useState(latestQuestion)

  const promotion = async (page: number) => {
    try {
      await questions.ask(salesStore.getAllPromotions(page, perPage), ({ data }) => {
        setLoaded((known) => (page === 1 ? data : together(known, data)))
        nextPage.current = page + 1
      })
    } catch (error) {
      showFailure(error)
    }
    if (!questions.isOpen) setLoading(false)
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, when the screen opens
  useEffect(() => void promotion(1), [])

  const refresh = () => {
    setLoaded([])
    setLoading(true)
    void promotion(1)
  }
  return (
    <View style={styles.screen}>
      <ScreenHeader titleTx="promotionScreen.promotion" tint={screenColor} />
      <FlatList
        data={loaded}
        keyExtractor={({ name }, index) => `${name}${index}`}
        renderItem={({ item }) => (
          <PromotionItem
            promotion_name={item.name}
            promotion_description={item.description}
            expireDate={item.to}
          />
        )}
        onEndReachedThreshold={0.5}
        onEndReached={() => void (questions.isOpen || promotion(nextPage.current))}
        refreshControl={<RefreshControl refreshing={loading} onRefresh={refresh} />}
        ListEmptyComponent={loading ? <PlaceholderRows hasPicture={false} /> : NoPromotions}
        ListFooterComponent={<View style={styles.footer} />}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: color.background },
  footer: { height: 50 },
})

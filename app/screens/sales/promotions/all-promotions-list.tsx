/*
 * Lists the promotions page by page, with a placeholder until the first page has come. Opening the
 * list and pulling it down both start over at page 1, while reaching its end asks for the page in
 * `nextPage`. Answers end up in `loaded`, which the list renders.
 */
import { type RouteProp, useRoute } from "@react-navigation/native"
import { useRef, useState } from "react"
import { StyleSheet, View } from "react-native"
import { useLoading } from "../../../components/loading"
import { PagedList } from "../../../components/paged-list"
import { PlaceholderRows } from "../../../components/placeholder-rows"
import { ScreenHeader } from "../../../components/screen-header"
import { type RootStore, useStores } from "../../../models"
import { color } from "../../../theme"
import { withNextPage } from "../../../utils/lists"
import { NoPromotions } from "./no-promotions"
import { PromotionItem } from "./promotion-item"

type Page = Awaited<ReturnType<RootStore["salesStore"]["getAllPromotions"]>>
type Promotions = readonly Page["data"][number][]
/**
 * Has to stay the same for all pages of a list, or page 2 wouldn't begin where page 1 ended.
 */
const perPage = 10
const placeholder = <PlaceholderRows hasPicture={false} />

/** All promotions that are offered to the client. They can only be read here. */
export const AllPromotionsList = () => {
  const { screenColor } = useRoute<RouteProp<{ allPromotionsList: { screenColor: string } }>>().params
  const { salesStore } = useStores()
  /** Undefined until the first page has come. */
  const [loaded, setLoaded] = useState<Promotions>()
  // A ref, since the number is needed only for the next request and shouldn't cause a render.
  const nextPage = useRef(1)
  const { load } = useLoading()

  // Page 1 replaces the list, and later pages are merged into it by `_id`. The page number moves
  // on only with an answer: if page 3 fails, the next attempt asks for page 3 again.
  const promotion = (page: number) =>
    load(
      () => salesStore.getAllPromotions(page, perPage),
      ({ data }) => {
        setLoaded((known) => (known && page > 1 ? withNextPage(known, data, "_id") : data))
        nextPage.current = page + 1
      },
    )
  // Emptying the list first brings back the placeholder, so old promotions aren't shown as if they
  // were fresh.
  const refresh = () => {
    setLoaded(undefined)
    nextPage.current = 1
    return promotion(1)
  }
  return (
    <View style={styles.screen}>
      <ScreenHeader titleTx="promotionScreen.promotion" tint={screenColor} />
      <PagedList
        data={loaded}
        keyExtractor={({ name }, index) => `${name}${index}`}
        renderItem={({ item }) => (
          <PromotionItem
            promotion_name={item.name}
            promotion_description={item.description}
            expireDate={item.to}
          />
        )}
        onOpen={refresh}
        onRefresh={refresh}
        onMore={() => promotion(nextPage.current)}
        placeholder={placeholder}
        // Without an answer it isn't known whether there are promotions, so "none" would be wrong.
        empty={loaded ? <NoPromotions /> : placeholder}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: color.background },
})

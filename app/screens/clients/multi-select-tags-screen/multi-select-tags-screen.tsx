/*
 * Tags and specialities are shown in switchable, searchable lists, where a press ticks or unticks
 * a row. The text, the kind and a refresh counter form the question: when one of them changes, an
 * effect asks the tag store, whose lists are then rendered. Ticks go straight into the store, but
 * they become the selection when the submit button collects them. Leaving the screen, by whichever
 * way, drops the ticks that are left.
 */
import { useRoute } from "@react-navigation/native"
import { observer } from "mobx-react-lite"
import { useEffect, useLayoutEffect, useState } from "react"
import { ActivityIndicator, StyleSheet, View } from "react-native"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import { BlockUiOverlay } from "../../../components/block-ui-overlay"
import {
  BackButton,
  HeaderAction,
  HeaderIconBtn,
  headerTitleStyle,
} from "../../../components/header-controls"
import { useLasting, useLoading } from "../../../components/loading"
import { LongList } from "../../../components/long-list"
import { useNavigation } from "../../../components/navigating"
import { NoData } from "../../../components/no-data"
import { RefreshControl } from "../../../components/refresh-control"
import { Segments } from "../../../components/segments"
import { TextInputSearch } from "../../../components/text-input-search"
import { type TxKey, translate } from "../../../i18n"
import { useStores } from "../../../models"
import { endsTyping } from "../../../platform/typing"
import { color, tailwindPalette } from "../../../theme"
import { renderName, showFailure } from "../../../utils"
import { reporting } from "../../../utils/failures"
import { TagListItem } from "../tag-list-item"

const accent = tailwindPalette.blue[500]

/**
 * `list` is the name of the tag store's property that holds the rows, and `none` the message for
 * when it is empty. `as const` keeps these names literal, so that `tagStore[...]` is typed, while
 * `satisfies` checks that each kind has all three entries. `Kind` follows from the keys.
 */
const kinds = {
  client: { label: "clientDetails.client", list: "clientTags", none: "searchScreen.noClientTags" },
  area: { label: "clientDetails.area", list: "areaTags", none: "searchScreen.noAreaTags" },
  photo: { label: "clientDetails.photo", list: "photoTags", none: "searchScreen.noPhotoTags" },
  speciality: {
    label: "clientDetails.speciality",
    list: "clientSpecialities",
    none: "searchScreen.noClientSpecialties",
  },
} as const satisfies Record<string, { label: TxKey; list: string; none: TxKey }>
type Kind = keyof typeof kinds

type Params = {
  /** The lists to choose from, in this order. */
  segments: readonly [Kind, ...Kind[]]
}

/** Selects tags and specialities, as filters or as labels. The tag store holds the selection. */
export const MultiSelectTagsScreen = observer(function MultiSelectTagsScreen() {
  const navigation = useNavigation()
  const { segments } = useRoute().params as Params // All screens that open this one pass them.
  const { tagStore } = useStores()
  const { bottom } = useSafeAreaInsets()
  // The first segment is opened. The type of `segments` demands at least one entry, so this can't
  // be undefined.
  const [kind, setKind] = useState(segments[0])
  const [text, setText] = useState("")
  /** The kind whose list was loaded. The list may be empty. */
  const [shownKind, setShownKind] = useState<Kind>()
  const { isLoading: isRefreshing, load } = useLoading()
  // The number itself means nothing: raising it, say from 0 to 1, reruns the search effect with
  // the same text and kind.
  const [refreshes, setRefreshes] = useState(0)
  const isBusy = useLasting(tagStore.isLoading)

  // Specialities and photo tags have their own searches, while client and area tags share one that
  // is told the kind.
  const search = (term: string) =>
    kind === "speciality"
      ? tagStore.searchForClientsSpecialities(term)
      : kind === "photo"
        ? tagStore.searchForTags(term, kind)
        : tagStore.searchForClientsTags(term, kind)

  // biome-ignore lint/correctness/useExhaustiveDependencies: the text and the kind are the question, a refresh asks again
  useEffect(() => {
    // `finally` marks the kind as loaded after a failure as well, so that an empty list then shows
    // its message instead of staying blank.
    search(text)
      .catch(showFailure)
      .finally(() => setShownKind(kind))
  }, [text, kind, refreshes])
  useEffect(
    () => () => {
      // This cleanup runs after a submission too, so `_handleSubmit` has to finish collecting
      // before it goes back. React doesn't wait for a cleanup, which is why `dropTicks` runs on by
      // itself, with its failures left to `reporting`.
      tagStore.resetSelectedTags()
      void reporting("leaving the tags", tagStore.dropTicks)
    },
    [tagStore],
  )

  // Clears the ticks of the kind that is open and leaves the other segments as they are.
  const _handleClear = async () => {
    if (kind === "speciality") await tagStore.resetSpecialities()
    else await tagStore.resetTagsByType(kind)
    setText("")
    // Needed when the text was already empty: `setText` then changes nothing and the search effect
    // doesn't run. It comes after the awaited reset, so that the search meets the cleared ticks.
    await search("")
  }

  // Both collections are awaited one after the other before leaving. If either fails, `goBack`
  // isn't reached and the screen stays open with its ticks.
  const _handleSubmit = async () => {
    await tagStore.getSelectedTags()
    await tagStore.getSelectedSpecialities()
    navigation.goBack()
  }

  // The tick is flipped in the list at once and stored afterwards. If storing fails, the same call
  // flips it back: an unticked row becomes ticked, then unticked again.
  const renderTagItem = (id: string) => {
    tagStore.updateTargetTagByIndex(kind, id)
    const stored = kind === "speciality" ? tagStore.updateSpecialityById(id) : tagStore.updateTagById(id)
    stored.catch(() => tagStore.updateTargetTagByIndex(kind, id))
  }

  // The counter is raised after the tags have been fetched, so the search that follows finds the
  // new ones and still respects the typed text.
  const refresh = () => load(tagStore.onPullToRefreshTags, () => setRefreshes((count) => count + 1))

  // Without a dependency list this runs after each render, so the header buttons hold the current
  // `kind`. With an empty list, the clear button would go on clearing the first segment after a
  // switch.
  useLayoutEffect(() => {
    navigation.setOptions({
      headerShown: true,
      title: translate("searchScreen.chooseTags"),
      headerStyle: { backgroundColor: accent },
      headerTintColor: color.light,
      headerTitleStyle,
      headerBackVisible: false,
      headerLeft: () => <BackButton style={styles.light} />,
      headerRight: () => (
        <View style={styles.actions}>
          {HeaderIconBtn(
            () => _handleClear(),
            "filter-remove-outline",
            "MaterialCommunityIcons",
            "RIGHT",
            styles.light,
            translate("common.clear"),
          )}
          {HeaderAction(() => _handleSubmit(), translate("common.submit"), styles.submit)}
        </View>
      ),
    })
  })

  // The rows are built during rendering because `observer` tracks what is read there, which makes
  // a changed `is_selected` render again. Tags carry their text in `tag`, specialities in `name`
  // and `local_name`, and the presence of `tag` tells them apart.
  const items = tagStore[kinds[kind].list].map((item) => ({
    id: item._id,
    isChecked: item.is_selected ?? false,
    title: "tag" in item ? (item.tag ?? "") : renderName(item.name ?? "", item.local_name),
  }))

  // Shared by the list and the empty message, so that an empty kind can be refreshed too.
  const refreshControl = <RefreshControl refreshing={isRefreshing} onRefresh={() => void refresh()} />

  // The empty message waits until `shownKind` has caught up with `kind`; otherwise it would flash
  // after a switch, before the first answer. `question` uses `shownKind` for the same reason: it
  // changes when the search for the new kind has ended, not when the segment is pressed.
  return (
    <View style={styles.screen}>
      <View style={styles.top}>
        <Segments
          segments={segments.map((key) => ({ key, label: translate(kinds[key].label) }))}
          active={kind}
          onPress={setKind}
          tint={accent}
        />
        <View style={styles.search}>
          <TextInputSearch placeholder={translate("common.search")} value={text} onChangeText={setText} />
        </View>
      </View>
      {items.length === 0 && shownKind === kind ? (
        <NoData
          withImage
          showSubTitle={false}
          noDataText={translate(kinds[kind].none)}
          refreshControl={refreshControl}
        />
      ) : (
        <LongList
          data={items}
          question={`${shownKind} ${text}`}
          keyExtractor={({ id }) => id}
          renderItem={({ item }) => (
            <TagListItem
              isChecked={item.isChecked}
              title={item.title}
              handlePressItem={() => renderTagItem(item.id)}
            />
          )}
          refreshControl={refreshControl}
          contentContainerStyle={{ paddingBottom: bottom }}
          {...endsTyping}
        />
      )}
      {isBusy && (
        <BlockUiOverlay preset="light">
          <ActivityIndicator size="large" color={accent} />
        </BlockUiOverlay>
      )}
    </View>
  )
})

/**
 * A second name for the same component, so both exports behave alike.
 */
export const MultiSelectTagsScreenComp = MultiSelectTagsScreen

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: color.background },
  light: { color: color.light },
  submit: { fontWeight: "bold", color: color.light },
  actions: { flexDirection: "row", alignItems: "center" },
  top: { padding: 12, paddingBottom: 0 },
  search: { flexDirection: "row" },
})

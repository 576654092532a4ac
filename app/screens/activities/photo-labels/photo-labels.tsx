import { observer } from "mobx-react-lite"
import type { ReactNode } from "react"
import { StyleSheet, View } from "react-native"
import { useNavigation } from "../../../components/navigating"
import { Text, TextInput } from "../../../components/text"
import { type TxKey, translate } from "../../../i18n"
import { useStores } from "../../../models"
import { color as theme } from "../../../theme"
import { showFailure } from "../../../utils/toast"
import { TagsListUi } from "./tags-list-ui"

type PhotoLabelsProps = {
  /** The colour of the tags. */
  color: string
  caption: string
  onChangeCaption: (caption: string) => void
}

/** The tags and the caption of a visit's photos. */
export const PhotoLabels = observer(function PhotoLabels({
  color,
  caption,
  onChangeCaption,
}: PhotoLabelsProps) {
  const navigation = useNavigation()
  const { tagStore } = useStores()
  return (
    <>
      <Card titleTx="beforeAfterScreen.tags">
        <TagsListUi
          photoTags={tagStore.selectedTags.filter(({ type }) => type === "photo")}
          color={color}
          onPress={() => navigation.navigate("multiSelectTagsScreen", { segments: ["photo"] })}
          deleteTags={() => void tagStore.resetTagsByType("photo").catch(showFailure)}
        />
      </Card>
      <Card titleTx="beforeAfterScreen.caption">
        <TextInput
          aria-label={translate("beforeAfterScreen.caption")}
          placeholder={translate("beforeAfterScreen.enterCaption")}
          placeholderTextColor={theme.palette.grey_500}
          autoCapitalize="none"
          autoCorrect={false}
          value={caption}
          onChangeText={onChangeCaption}
          style={styles.caption}
        />
      </Card>
    </>
  )
})

const Card = ({ titleTx, children }: { titleTx: TxKey; children: ReactNode }) => (
  <View style={styles.card}>
    <Text role="heading" tx={titleTx} style={styles.title} />
    {children}
  </View>
)

const styles = StyleSheet.create({
  card: {
    padding: 16,
    borderWidth: 1,
    borderRadius: 8,
    borderColor: theme.line,
    backgroundColor: theme.light,
  },
  title: { minHeight: 32, fontSize: 16, fontWeight: "bold" },
  caption: { minHeight: 44, paddingVertical: 8, borderBottomWidth: 1, borderColor: theme.line, fontSize: 15 },
})

import { ScrollView, StyleSheet, View } from "react-native"
import { Icon } from "../../../components/icon"
import { Pressable } from "../../../components/pressable"
import { Text } from "../../../components/text"
import { translate } from "../../../i18n"
import { color as theme } from "../../../theme"

type TagsListUiProps = {
  photoTags: readonly { readonly _id: string; readonly tag?: string | null }[]
  /** The colour of the tags. */
  color: string
  /** Opens the list of tags. */
  onPress: () => void
  deleteTags: () => void
}

/** The chosen tags, with buttons to change or remove them. */
export const TagsListUi = ({ photoTags, color, onPress, deleteTags }: TagsListUiProps) => {
  if (photoTags.length === 0) {
    return (
      <View style={styles.empty}>
        <Text tx="beforeAfterScreen.addTags" style={styles.hint} />
        <Pressable
          role="button"
          onPress={onPress}
          style={({ pressed }) => [styles.select, { borderColor: color }, pressed && styles.pressed]}
        >
          <Icon name="pricetag-outline" size={20} color={color} />
          <Text tx="beforeAfterScreen.selectTags" />
        </Pressable>
      </View>
    )
  }
  return (
    <View>
      <View style={styles.actions}>
        <Action icon="create-outline" label={translate("beforeAfterScreen.selectTags")} onPress={onPress} />
        <Action icon="trash-outline" label={translate("common.delete")} onPress={deleteTags} />
      </View>
      <ScrollView horizontal showsHorizontalScrollIndicator={false} contentContainerStyle={styles.tags}>
        {photoTags.map(({ _id, tag }) => (
          <View key={_id} style={[styles.tag, { backgroundColor: color }]}>
            <Text style={styles.tagText}>{tag}</Text>
          </View>
        ))}
      </ScrollView>
    </View>
  )
}

const Action = ({ icon, label, onPress }: { icon: string; label: string; onPress: () => void }) => (
  <Pressable role="button" aria-label={label} onPress={onPress} style={styles.action}>
    <Icon name={icon} size={22} color={theme.palette.grey_600} />
  </Pressable>
)

const styles = StyleSheet.create({
  empty: { gap: 12 },
  hint: { color: theme.palette.grey_600 },
  select: {
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "center",
    gap: 8,
    minHeight: 44,
    borderWidth: 1,
    borderRadius: 8,
  },
  pressed: { opacity: 0.5 },
  // The tags are in a card: these buttons are placed beside its heading.
  actions: { position: "absolute", top: -44, end: -12, flexDirection: "row" },
  action: { width: 44, height: 44, alignItems: "center", justifyContent: "center" },
  tags: { gap: 8 },
  tag: { justifyContent: "center", minHeight: 32, paddingHorizontal: 14, borderRadius: 16 },
  tagText: { fontWeight: "bold", color: theme.light },
})

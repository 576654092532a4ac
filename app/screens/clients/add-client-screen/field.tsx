/*
 * Picks the row component that suits an entry's item type and puts the back office's reason for a
 * refusal beneath it. The reason is looked up by the entry's server name, since the validation
 * errors don't use the form's own keys.
 */
import { observer } from "mobx-react-lite"
import { StyleSheet, View } from "react-native"
import { Text } from "../../../components/text"
import { useStores } from "../../../models"
import { color } from "../../../theme"
import { ChainSwitch, CustomChoice, Selection } from "./choice-rows"
import { itemType, serverNameOf } from "./fields"
import { PhotoRow } from "./photo-row"
import type { RowProps } from "./row"
import { TextRow } from "./text-row"

/**
 * The result of `itemType` is used as the key without a fallback, so each type it can return needs
 * a row here. Dates and lists share one component, which tells them apart by the entry's type.
 */
const rows = {
  string: TextRow,
  switch: ChainSwitch,
  select: Selection,
  photo: PhotoRow,
  date: CustomChoice,
  list: CustomChoice,
}

/** A field of the form, and why the back office refused it. */
export const Field = observer(function Field(props: RowProps) {
  const { validationErrorsObject } = useStores().clientStore
  const error = validationErrorsObject[serverNameOf(props.entry)]
  const Row = rows[itemType(props.entry)]
  return (
    <View style={styles.field}>
      <Row {...props} />
      {!!error && <Text role="alert" style={styles.error}>{` *${error}`}</Text>}
    </View>
  )
})

const styles = StyleSheet.create({
  field: { borderBottomWidth: StyleSheet.hairlineWidth, borderBottomColor: color.line },
  error: { paddingHorizontal: 16, paddingBottom: 10, fontSize: 13, lineHeight: 18, color: color.danger },
})

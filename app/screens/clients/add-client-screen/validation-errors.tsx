import { observer } from "mobx-react-lite"
import { StyleSheet, useWindowDimensions, View } from "react-native"
import { BottomSheet, SheetFlatList } from "../../../components/bottom-sheet"
import { Text } from "../../../components/text"
import { useStores } from "../../../models"
import { color } from "../../../theme"

/** The back office's reasons for refusing the client, field by field. */
export const ValidationErrors = observer(function ValidationErrors() {
  const { height } = useWindowDimensions()
  const { validationErrors } = useStores().clientStore
  return (
    <BottomSheet id="validationErrors" containerStyle={{ height: height / 1.1 }} gestureEnabled bounceOnOpen>
      <SheetFlatList
        data={validationErrors}
        keyExtractor={(_, index) => `${index}`}
        renderItem={({ item }) => (
          <View style={styles.entry}>
            <Text style={styles.key}>{item.key}</Text>
            <Text style={styles.message}>{item.message}</Text>
          </View>
        )}
        ItemSeparatorComponent={Line}
      />
    </BottomSheet>
  )
})

const Line = () => <View style={styles.line} />

const styles = StyleSheet.create({
  entry: { paddingVertical: 12, paddingHorizontal: 20 },
  key: { fontSize: 16, fontWeight: "bold" },
  message: { fontSize: 15, color: color.danger },
  line: { height: StyleSheet.hairlineWidth, backgroundColor: color.silver },
})

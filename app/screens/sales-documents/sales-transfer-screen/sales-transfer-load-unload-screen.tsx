import { observer } from "mobx-react-lite"
import { useEffect, useRef, useState } from "react"
import { ScrollView, StyleSheet, View } from "react-native"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import { ActionSheet } from "../../../components/action-sheet"
import { Button } from "../../../components/button"
import { useNavigation } from "../../../components/navigating"
import { ScreenHeader } from "../../../components/screen-header"
import { Text } from "../../../components/text"
import { translate } from "../../../i18n"
import { useStores } from "../../../models"
import { color, palette } from "../../../theme"
import { showToast } from "../../../utils"

const kinds = {
  load: {
    route: "salesTransferLoad",
    right: "repCanCreateTransferLoad",
    tint: palette.salesTransferLoad,
  },
  unload: {
    route: "salesTransferUnLoad",
    right: "repCanCreateTransferUnload",
    tint: palette.salesTransferUnLoad,
  },
} as const
type Kind = keyof typeof kinds

/** Chooses a warehouse, and whether to load or unload. The goods are chosen in the catalogue. */
export const SalesTransferLoadUnloadScreen = observer(function SalesTransferLoadUnloadScreen() {
  const { navigate } = useNavigation()
  const { bottom } = useSafeAreaInsets()
  const { representativeStore, salesTransferStore } = useStores()
  const { permissions, assigned_warehouse } = representativeStore.repData
  const chooser = useRef<{ show(): void }>(null)
  const [chosen, setChosen] = useState<Kind>("load")
  useEffect(() => void salesTransferStore.getMainWareHouses(), [salesTransferStore])

  // The van can't exchange goods with itself.
  const others = salesTransferStore.mainWareHouses.filter(({ _id }) => _id !== assigned_warehouse)
  const open = (kind: Kind, warehouse: (typeof others)[number]) => {
    salesTransferStore.updateSelectedWareHouse(warehouse)
    navigate("salesScreen", { route: kinds[kind].route })
  }
  const press = (kind: Kind) => {
    const { right } = kinds[kind]
    if (!permissions[right]) return showToast(translate(`SalesTransferScreen.${right}`), null, 1500, "info")
    const { assignedMainWarehouse } = salesTransferStore
    const own = others.length === 1 ? others[0] : others.find(({ _id }) => _id === assignedMainWarehouse)
    if (own) return open(kind, own)
    setChosen(kind)
    chooser.current?.show()
  }

  return (
    <View style={styles.screen}>
      <ScreenHeader titleTx="SalesTransferScreen.loadUnload" />
      <ScrollView contentContainerStyle={styles.texts}>
        <Text tx="SalesTransferScreen.loadText" style={styles.text} />
        <Text tx="SalesTransferScreen.unloadText" style={styles.text} />
      </ScrollView>
      <View style={[styles.buttons, { paddingBottom: 16 + bottom }]}>
        {(["load", "unload"] as const).map((kind) => (
          <Button
            key={kind}
            tx={`SalesTransferScreen.${kind}`}
            onPress={() => press(kind)}
            color={kinds[kind].tint}
            style={styles.button}
          />
        ))}
      </View>
      <ActionSheet
        actionSheetRef={chooser}
        title={translate("SalesTransferScreen.selectWareHouse")}
        options={[...others.map(({ name }) => name ?? ""), translate("common.cancel")]}
        cancelButtonIndex={others.length}
        destructiveButtonIndex={others.length}
        onPress={(index) => {
          const warehouse = others[index]
          if (warehouse) open(chosen, warehouse)
        }}
      />
    </View>
  )
})

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: color.background },
  texts: { flexGrow: 1, justifyContent: "center", gap: 24, padding: 24 },
  text: { fontSize: 17, lineHeight: 26, textAlign: "center" },
  buttons: { flexDirection: "row", gap: 12, paddingHorizontal: 16, paddingTop: 8 },
  button: { flex: 1 },
})

import { useState } from "react"
import { StyleSheet, View } from "react-native"
import { Button } from "../../../components/button"
import { Dialog, DialogCard } from "../../../components/dialog"
import { Icon } from "../../../components/icon"
import { Pressable } from "../../../components/pressable"
import { Slider } from "../../../components/slider"
import { Text } from "../../../components/text"
import { translate } from "../../../i18n"
import { useStores } from "../../../models"
import { color } from "../../../theme"

const defaultWidth = 576

type WidthDialogProps = { isVisible: boolean; onClose: () => void }

/** Asks for the paper width of the receipt printer. */
export const WidthDialog = ({ isVisible, onClose }: WidthDialogProps) => (
  <Dialog isVisible={isVisible} onDismiss={onClose}>
    <WidthCard onClose={onClose} />
  </Dialog>
)

const WidthCard = ({ onClose }: Pick<WidthDialogProps, "onClose">) => {
  const { settingsStore } = useStores()
  const [width, setWidth] = useState(settingsStore.printerWidth)

  const save = (chosen: number) => {
    onClose()
    void settingsStore.setPrinterWidth(chosen)
  }
  const reset = () => {
    settingsStore.updatePrinterWidth(defaultWidth)
    save(defaultWidth)
  }

  return (
    <DialogCard role="dialog" aria-label={translate("settingsScreen.enterPageWidth")}>
      <View style={styles.head}>
        <Text role="heading" tx="settingsScreen.enterPageWidth" style={styles.title} />
        <Pressable role="button" aria-label={translate("common.close")} hitSlop={12} onPress={onClose}>
          <Icon name="close" />
        </Pressable>
      </View>
      <Slider
        label={translate("settingsScreen.enterPageWidth")}
        value={width}
        minimumValue={200}
        maximumValue={830}
        step={1}
        onValueChange={setWidth}
        color={color.darkPurple}
      />
      <Text style={styles.width}>{width}</Text>
      <View style={styles.buttons}>
        <Button tx="settingsScreen.resetToDefault" kind="outlined" onPress={reset} style={styles.button} />
        <Button tx="common.save" onPress={() => save(width)} style={styles.button} />
      </View>
    </DialogCard>
  )
}

const styles = StyleSheet.create({
  head: { flexDirection: "row", alignItems: "center", justifyContent: "space-between" },
  title: { fontSize: 18, fontWeight: "bold" },
  width: { fontSize: 28, fontWeight: "bold", textAlign: "center" },
  buttons: { flexDirection: "row", gap: 12 },
  button: { flexGrow: 1 },
})

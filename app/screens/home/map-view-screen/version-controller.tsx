/*
 * Shows a dialog over the app when the installed version is blocked or an update is recommended.
 * Both cases offer the store, but only the recommendation can be dismissed.
 */
import { useState } from "react"
import { StyleSheet, View } from "react-native"
import { Button } from "../../../components/button"
import { Dialog, DialogCard } from "../../../components/dialog"
import { Text } from "../../../components/text"
import { translate } from "../../../i18n"
import { links } from "../../../platform/links"
import { getFormattedDate, linkToStore, showTryAgain } from "../../../utils"

type VersionControllerProps = {
  expired?: boolean | null
  isSevere?: boolean | null
  /** In milliseconds. */
  expiresOn?: number | null
}

/**
 * If the store can't be opened, the person is asked to try again and the dialog stays.
 */
const openStore = async () => {
  if (!(await links.open(linkToStore()))) showTryAgain()
}

/** The back office's decision about the installed version: it is blocked, or an update is recommended. */
export const VersionController = ({ expired, isSevere, expiresOn }: VersionControllerProps) => {
  // Kept only in this component, so a recommendation comes back once the component is mounted
  // anew.
  const [isDismissed, setIsDismissed] = useState(false)
  // The strict comparison matters: while `expired` is null or undefined there is no decision, and
  // `isSevere` alone shows nothing.
  const isRecommended = expired === false && !!isSevere
  // Without a date, the recommendation ends after its translated text.
  const day = expiresOn ? getFormattedDate(expiresOn, "DD/MM/YYYY") : ""
  return (
    <Dialog isVisible={(!!expired || isRecommended) && !isDismissed}>
      <DialogCard hasLogo role="alert" aria-modal>
        <Text style={styles.text}>
          {expired
            ? translate("mapViewScreen.updateMessage")
            : `${translate("mapViewScreen.recommendedMessage")}${day}`}
        </Text>
        <View style={styles.row}>
          {!expired && (
            <Button
              tx="mapViewScreen.Dismiss"
              kind="outlined"
              onPress={() => setIsDismissed(true)}
              style={styles.button}
            />
          )}
          <Button tx="mapViewScreen.openStore" onPress={openStore} style={styles.button} />
        </View>
      </DialogCard>
    </Dialog>
  )
}

const styles = StyleSheet.create({
  text: { fontSize: 16, lineHeight: 24, textAlign: "center" },
  row: { flexDirection: "row", gap: 12, alignSelf: "stretch" },
  button: { flex: 1, paddingHorizontal: 8 },
})

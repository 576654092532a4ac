import { Image } from "expo-image"
import { useState } from "react"
import { StyleSheet, View } from "react-native"
import { Button } from "../../components/button"
import { Dialog } from "../../components/dialog"
import { images } from "../../components/images"
import { Text } from "../../components/text"
import { translate } from "../../i18n"
import { links } from "../../platform/links"
import { color } from "../../theme"
import { getFormattedDate, linkToStore, showToast } from "../../utils"

type VersionControllerProps = {
  expired?: boolean | null
  isSevere?: boolean | null
  /** In milliseconds. */
  expiresOn?: number | null
}

const openStore = async () => {
  if (!(await links.open(linkToStore())))
    showToast(translate("common.errorOccurredTryAgain"), null, 2000, "danger")
}

/** What the back office decided about the installed version: no more work with it, or an update soon. */
export const VersionController = ({ expired, isSevere, expiresOn }: VersionControllerProps) => {
  const [isDismissed, setIsDismissed] = useState(false)
  const isRecommended = expired === false && !!isSevere
  const day = expiresOn ? getFormattedDate(expiresOn, "DD/MM/YYYY") : ""
  return (
    <Dialog isVisible={(!!expired || isRecommended) && !isDismissed}>
      <View role="alert" aria-modal style={styles.box}>
        <Image source={images.logo} style={styles.logo} contentFit="contain" />
        <Text style={styles.text}>
          {expired
            ? translate("mapViewScreen.updateMessage")
            : `${translate("mapViewScreen.recommendedMessage")}${day}`}
        </Text>
        <View style={styles.row}>
          <Button tx="mapViewScreen.openStore" onPress={openStore} style={styles.button} />
          {!expired && (
            <Button
              tx="mapViewScreen.Dismiss"
              kind="outlined"
              onPress={() => setIsDismissed(true)}
              style={styles.button}
            />
          )}
        </View>
      </View>
    </Dialog>
  )
}

const logoSize = 75
const styles = StyleSheet.create({
  box: {
    alignItems: "center",
    gap: 20,
    width: "85%",
    maxWidth: 420,
    padding: 20,
    paddingTop: logoSize / 2 + 16,
    borderRadius: 12,
    backgroundColor: color.light,
  },
  logo: {
    position: "absolute",
    top: -logoSize / 2,
    width: logoSize,
    height: logoSize,
    borderRadius: logoSize / 2,
    backgroundColor: color.light,
  },
  text: { fontSize: 16, lineHeight: 24, textAlign: "center" },
  row: { flexDirection: "row", gap: 12, alignSelf: "stretch" },
  button: { flex: 1, paddingHorizontal: 8 },
})

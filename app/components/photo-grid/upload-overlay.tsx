/*
 * Blocks the screen with a spinner, and adds the progress once the number of photos is known to be
 * above 0. With 3 and 10 it counts 3 out of 10.
 */
import { ActivityIndicator, StyleSheet } from "react-native"
import { translate } from "../../i18n"
import { color } from "../../theme"
import { BlockUiOverlay } from "../block-ui-overlay"
import { Text } from "../text"

/**
 * A `total` of 0 shows the spinner alone. The comparison yields false there, whereas a bare 0
 * would be rendered as text outside a `Text`.
 */
type UploadOverlayProps = { uploaded: number; total: number }

/** Covers the screen while its photos are being uploaded. */
export const UploadOverlay = ({ uploaded, total }: UploadOverlayProps) => (
  <BlockUiOverlay preset="dark" style={styles.layer}>
    <ActivityIndicator size="large" color={color.light} />
    {total > 0 && (
      <Text style={styles.text}>
        {translate("PlanogramScreen.uploading")} {uploaded}
        {translate("PlanogramScreen.outOf")} {total} {translate("PlanogramScreen.photos")}
      </Text>
    )}
  </BlockUiOverlay>
)

const styles = StyleSheet.create({
  layer: { gap: 16 },
  text: { fontSize: 18, color: color.light, textAlign: "center" },
})

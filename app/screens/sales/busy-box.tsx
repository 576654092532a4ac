import { ActivityIndicator, StyleSheet, View } from "react-native"
import { BlockUiOverlay } from "../../components/block-ui-overlay"
import { useLasting } from "../../components/loading"
import { Text } from "../../components/text"
import { color } from "../../theme"

type BusyBoxProps = {
  isBusy: boolean
  /** The colour of the document that is being made. */
  color: string
  /** Describes the work, if it takes long. */
  text?: string | null
}

/** Blocks all touches while the document is being changed, but not for work that takes only a moment. */
export const BusyBox = ({ isBusy, color: tint, text }: BusyBoxProps) => {
  const isLasting = useLasting(isBusy)
  if (!isLasting) return null
  return (
    <BlockUiOverlay>
      <View style={[styles.box, !!text && styles.large]}>
        <ActivityIndicator size="large" color={tint} />
        {!!text && <Text style={styles.text}>{text}</Text>}
      </View>
    </BlockUiOverlay>
  )
}

const styles = StyleSheet.create({
  box: { padding: 20, borderRadius: 12, backgroundColor: color.light },
  large: { alignItems: "center", gap: 16, minWidth: 220, maxWidth: "80%", padding: 24 },
  text: { fontSize: 16, lineHeight: 23, textAlign: "center" },
})

import type { ReactNode } from "react"
import { StyleSheet } from "react-native"
import { BlockUiOverlay } from "../../../components/block-ui-overlay"
import { DialogCard } from "../../../components/dialog"
import { color } from "../../../theme"

/**
 * Covers a whole screen, and says why it can't be used now. Unlike a dialog, it leaves the phone's back key
 * active, so that the user can leave the screen.
 */
export const BlockingCard = ({ children }: { children: ReactNode }) => (
  <BlockUiOverlay role="alert" aria-busy={false}>
    <DialogCard hasLogo style={styles.card}>
      {children}
    </DialogCard>
  </BlockUiOverlay>
)

const styles = StyleSheet.create({
  card: { borderWidth: 1, borderColor: color.primary },
})

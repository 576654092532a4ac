import { memo } from "react"
import { StyleSheet } from "react-native"
import { Text } from "../../../components/text"
import { BlockingCard } from "../blocking-card"

type BlockerUiProps = {
  /** Whether promotions are on. Then the back office prices the basket, which needs a network. */
  isPromotion: boolean
  isConnected: boolean
  title: string
}

/** Covers the basket while it can't be changed, until the network is back. */
export const BlockerUi = memo(function BlockerUi({ isPromotion, isConnected, title }: BlockerUiProps) {
  if (!isPromotion || isConnected) return null
  return (
    <BlockingCard>
      <Text style={styles.title}>{title}</Text>
    </BlockingCard>
  )
})

const styles = StyleSheet.create({
  title: { fontSize: 17, lineHeight: 25, textAlign: "center" },
})

import type { ReactNode } from "react"
import { StyleSheet, View } from "react-native"
import { Text } from "../../../../components/text"
import type { TxKey } from "../../../../i18n"
import { typography } from "../../../../theme"

type SectionProps = {
  titleTx: TxKey
  /** Beside the title. */
  action?: ReactNode
  children: ReactNode
}

/** One of the things that are said of a product before it is added. */
export const Section = ({ titleTx, action, children }: SectionProps) => (
  <View>
    <View style={styles.heading}>
      <Text role="heading" tx={titleTx} style={styles.title} />
      {action}
    </View>
    {children}
  </View>
)

const styles = StyleSheet.create({
  heading: { flexDirection: "row", alignItems: "center", justifyContent: "space-between", minHeight: 40 },
  title: { fontFamily: typography.bold, fontSize: 16 },
})

import type { ReactNode } from "react"
import { StyleSheet, View } from "react-native"
import { Text } from "../../components/text"
import { type TxKey, translate } from "../../i18n"
import { typography } from "../../theme"

type SectionProps = {
  titleTx: TxKey
  /** How many lines the section is about. */
  count?: number
  /** A button beside the title. */
  action?: ReactNode
  children: ReactNode
}

/** A part of a form about a product or a document, with its title. */
export const Section = ({ titleTx, count, action, children }: SectionProps) => (
  <View>
    <View style={styles.heading}>
      <Text role="heading" style={styles.title}>
        {translate(titleTx)}
        {count !== undefined && ` (${count})`}
      </Text>
      {action}
    </View>
    {children}
  </View>
)

const styles = StyleSheet.create({
  heading: { flexDirection: "row", alignItems: "center", justifyContent: "space-between", minHeight: 40 },
  title: { fontFamily: typography.bold, fontSize: 16 },
})

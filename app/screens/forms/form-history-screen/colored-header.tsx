import { StyleSheet, View } from "react-native"
import { inkOn } from "../../../components/button"
import { ScreenHeader } from "../../../components/screen-header"
import { color } from "../../../theme"

const ground = color.activity.form

/** A header in the colour that forms have in the menus. */
export const ColoredHeader = ({ title }: { title: string }) => (
  <View style={styles.ground}>
    <ScreenHeader title={title} ink={inkOn(ground)} />
  </View>
)

const styles = StyleSheet.create({ ground: { backgroundColor: ground } })

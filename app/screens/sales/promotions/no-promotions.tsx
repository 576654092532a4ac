/*
 * A centred text that stands in for the list when there are no promotions.
 */
import { StyleSheet } from "react-native"
import { Text } from "../../../components/text"

export const NoPromotions = () => <Text tx="promotionScreen.noPromotions" style={styles.text} />

const styles = StyleSheet.create({ text: { padding: 32, fontSize: 16, textAlign: "center" } })

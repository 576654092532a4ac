import { StyleSheet, View } from "react-native"
import { color } from "../../theme"
import { awayText, type ClientWhereabouts, placeOf } from "../../utils"
import { Text } from "../text"

type ClientPlaceProps = {
  client: ClientWhereabouts
  /** Also tells how far it is to him. */
  showNearByClients: boolean
}

/**
 * The line that tells a client from others of his name. The address is a text of its own: it is cut at its end, not
 * at its street, also where it is written in the other direction.
 */
export const ClientPlace = ({ client, showNearByClients }: ClientPlaceProps) => {
  const address = placeOf(client)
  return (
    <View style={styles.line}>
      {showNearByClients && (
        <Text style={[styles.text, styles.distance]}>{`${awayText(client)}${address ? " · " : ""}`}</Text>
      )}
      {!!address && (
        <Text style={[styles.text, styles.address]} numberOfLines={1}>
          {address}
        </Text>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  line: { flexDirection: "row" },
  text: { fontSize: 12, lineHeight: 18, color: color.palette.grey_500 },
  distance: { flexShrink: 0 },
  address: { flexShrink: 1 },
})

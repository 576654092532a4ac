import { StyleSheet, View } from "react-native"
import { color } from "../../theme"
import { awayText, type ClientWhereabouts, placeOf } from "../../utils"
import { Text } from "../text"

type ClientPlaceProps = {
  client: ClientWhereabouts
  /** Whether to show the distance to the client, too. */
  showNearByClients: boolean
}

/**
 * The distance and the address of a client, to distinguish clients of the same name. The address is a
 * separate text, so that it is cut at its end, also if it is written in the other direction.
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

/*
 * Draws a small box at the selected feature's point on the map, with its distance, its name and a
 * chevron. The feature carries all that is shown, and a press hands its id to the caller, which
 * decides what selecting means.
 */
import { StyleSheet, View } from "react-native"
import { Icon } from "../../../components/icon"
import { Marker, type Position } from "../../../components/map"
import { Pressable } from "../../../components/pressable"
import { Text } from "../../../components/text"
import { color } from "../../../theme"
import { metersToKm } from "../../../utils"

/**
 * The geometry must be a point, since its coordinates place the marker. The result of the callback
 * is ignored.
 */
type CalloutProps = {
  updateSelectedClient: (clientId: string) => unknown
  selectedFeature: GeoJSON.Feature<GeoJSON.Point>
}

/** Shows the name of the pressed client, and selects the client with a press. */
export const Callout = ({ updateSelectedClient, selectedFeature }: CalloutProps) => {
  const { geometry, id, properties } = selectedFeature
  // The distance is read from the feature's properties and split into a number and a unit. Any
  // unit but "km" is labelled as metres.
  const { distance, unit } = metersToKm(properties?.distance)
  return (
    <Marker
      id="selectedFeatureMarkerView"
      coordinates={geometry.coordinates as Position}
      anchor={{ x: 0.5, y: 1.5 }}
    >
      <View pointerEvents="box-none" style={styles.overPin}>
        <Pressable
          role="button"
          aria-label={properties?.name}
          onPress={() => updateSelectedClient(String(id))}
          style={styles.box}
        >
          <View style={styles.distance}>
            <Text style={styles.distanceText}>{distance}</Text>
            <Text tx={unit === "km" ? "searchScreen.km" : "searchScreen.m"} style={styles.distanceText} />
          </View>
          <Text numberOfLines={1} style={styles.name}>
            {properties?.name}
          </Text>
          <View style={styles.chevron}>
            <Icon name="chevron-forward" color={color.grayChateau} />
          </View>
        </Pressable>
      </View>
    </Marker>
  )
}

/**
 * The parts are sized to fit the maximum width of 250: 44 for the distance, 130 plus two margins
 * of 8 for the name and 50 for the chevron make 240. When the distance needs more room, the name
 * is the part that shrinks, and it's cut to one line.
 */
const styles = StyleSheet.create({
  overPin: { paddingBottom: 8 },
  box: {
    flexDirection: "row",
    alignItems: "center",
    minWidth: 100,
    maxWidth: 250,
    minHeight: 48,
    borderRadius: 4,
    overflow: "hidden",
    backgroundColor: color.light,
  },
  distance: {
    alignItems: "center",
    justifyContent: "center",
    alignSelf: "stretch",
    minWidth: 44,
    paddingHorizontal: 6,
    backgroundColor: color.dark,
  },
  distanceText: { fontSize: 13, lineHeight: 17, fontWeight: "bold", color: color.light },
  name: { flexShrink: 1, maxWidth: 130, marginHorizontal: 8, textAlign: "center" },
  chevron: { alignItems: "center", width: 50 },
})

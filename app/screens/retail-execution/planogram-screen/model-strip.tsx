import { useState } from "react"
import { ScrollView, StyleSheet, View } from "react-native"
import { Icon } from "../../../components/icon"
import { ImageViewer } from "../../../components/image-viewer"
import { PhotoTile } from "../../../components/photo-grid"
import { Pressable } from "../../../components/pressable"
import { Text } from "../../../components/text"
import { color } from "../../../theme"

type ModelStripProps = { received: readonly string[]; fetchAgain: () => Promise<readonly string[]> }

/** The pictures that show how the shelf should look. */
export const ModelStrip = ({ received, fetchAgain }: ModelStripProps) => {
  const [photos, setPhotos] = useState(received)
  const [viewed, setViewed] = useState<number>()
  return (
    <View style={styles.strip}>
      <Text role="heading" tx="PlanogramScreen.modelPhotos" style={styles.title} />
      {photos.length > 0 ? (
        <ScrollView horizontal showsHorizontalScrollIndicator={false} contentContainerStyle={styles.tiles}>
          {photos.map((photo, index) => (
            <PhotoTile key={index} address={photo} onPress={() => setViewed(index)} style={styles.tile} />
          ))}
        </ScrollView>
      ) : (
        <Pressable
          role="button"
          // If the request fails, the strip stays as it is, and can be pressed again.
          onPress={() => fetchAgain().then(setPhotos, () => {})}
          style={({ pressed }) => [styles.none, pressed && styles.pressed]}
        >
          <Icon name="refresh" size={28} color={color.palette.grey_600} />
          <Text tx="common.noData" />
        </Pressable>
      )}
      <ImageViewer
        isVisible={viewed !== undefined}
        images={photos}
        startIndex={viewed}
        onClose={() => setViewed(undefined)}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  strip: { gap: 8 },
  title: { fontSize: 16, fontWeight: "bold" },
  tiles: { gap: 8 },
  tile: { width: 110, height: 110 },
  none: { alignItems: "center", justifyContent: "center", gap: 4, minHeight: 110 },
  pressed: { opacity: 0.5 },
})

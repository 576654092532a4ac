import { useState } from "react"
import { StyleSheet, View } from "react-native"
import type { WebPageProps } from "./types"

/** Shows the page in a frame. A browser runs no `script` in a page of another host. */
export const WebPage = ({ address, title, loading }: WebPageProps) => {
  const [isLoaded, setIsLoaded] = useState(false)
  return (
    <View style={styles.page}>
      <iframe
        src={address}
        title={title}
        referrerPolicy="no-referrer"
        onLoad={() => setIsLoaded(true)}
        style={{ flex: 1, border: 0 }}
      />
      {!isLoaded && <View style={StyleSheet.absoluteFill}>{loading}</View>}
    </View>
  )
}

const styles = StyleSheet.create({ page: { flex: 1 } })

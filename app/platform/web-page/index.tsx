import { useLayoutEffect, useRef, useState } from "react"
import { Platform, RefreshControl, ScrollView, StyleSheet, Text, View } from "react-native"
import { WebView } from "react-native-webview"
import { links } from "../links"
import { originOf, type WebPageProps } from "./types"

/** Replaces the web view's own message with the same text: that one blocks the pull to refresh. */
const failure = (domain: string | undefined, code: number, description: string) => (
  <View pointerEvents="none" style={styles.failure}>
    <Text style={styles.title}>Error loading page</Text>
    <Text style={styles.details}>
      {[`Domain: ${domain}`, `Error Code: ${code}`, `Description: ${description}`].join("\n")}
    </Text>
  </View>
)

/** A page of the company's own, inside the application. Links to other hosts open in the phone's browser. */
export const WebPage = ({ address, script, loading }: WebPageProps) => {
  const page = useRef<WebView>(null)
  const [isAtTop, setIsAtTop] = useState(true)
  /**
   * How often the phone has ended the page's process to free memory. A new view then loads the page again,
   * which would otherwise stay white.
   */
  const [ends, setEnds] = useState(0)
  // Clears the cache while the view still exists: Android writes the page to the disk, even incognito.
  useLayoutEffect(() => () => page.current?.clearCache?.(true), [])
  const view = (
    <WebView
      key={ends}
      ref={page}
      // The address holds tokens, and the page may store them.
      incognito
      onContentProcessDidTerminate={() => page.current?.reload()}
      onRenderProcessGone={() => setEnds((before) => before + 1)}
      source={{ uri: address }}
      setBuiltInZoomControls={false}
      textZoom={100}
      startInLoadingState
      renderLoading={() => loading}
      renderError={failure}
      pullToRefreshEnabled
      injectedJavaScript={script}
      // The page's messages aren't used, but without a listener no script runs in it.
      onMessage={() => {}}
      // Without a handler, the whole address would be written to the log.
      onError={() => {}}
      // Links that would open a new window are checked below, too.
      setSupportMultipleWindows={false}
      originWhitelist={["*"]}
      onShouldStartLoadWithRequest={({ url, isTopFrame }) => {
        if (isTopFrame === false || url === "about:blank" || originOf(url) === originOf(address)) return true
        void links.open(url)
        return false
      }}
      nestedScrollEnabled
      onScroll={({ nativeEvent }) => setIsAtTop(nativeEvent.contentOffset.y <= 0)}
    />
  )
  // Android's web view has no pull to refresh of its own.
  if (Platform.OS !== "android") return view
  return (
    <ScrollView
      contentContainerStyle={styles.page}
      refreshControl={
        <RefreshControl refreshing={false} enabled={isAtTop} onRefresh={() => page.current?.reload()} />
      }
    >
      {view}
    </ScrollView>
  )
}

const styles = StyleSheet.create({
  page: { flex: 1 },
  failure: {
    ...StyleSheet.absoluteFill,
    alignItems: "center",
    justifyContent: "center",
    backgroundColor: "white",
  },
  title: { fontSize: 15, fontWeight: "500", marginBottom: 10 },
  details: { fontSize: 14, textAlign: "center" },
})

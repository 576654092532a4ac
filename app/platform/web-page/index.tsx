import { useLayoutEffect, useRef, useState } from "react"
import { Platform, RefreshControl, ScrollView, StyleSheet, Text, View } from "react-native"
import { WebView } from "react-native-webview"
import { links } from "../links"
import { originOf, type WebPageProps } from "./types"

/** What the web view shows by itself takes the pull that would load the page again. This says the same. */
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
  /** How often the phone has ended the page to make room for something else. It would stay white. */
  const [ends, setEnds] = useState(0)
  // Before the view itself goes. Android has written the page to its disk all the same.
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
      // What the page says is of no use here, but without a listener no script runs in it.
      onMessage={() => {}}
      // The platform would write the whole address into its log.
      onError={() => {}}
      // Also what would open a window of its own comes by here.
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
  // Android's own view can't be pulled.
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

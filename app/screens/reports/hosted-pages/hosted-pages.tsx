import { useRoute } from "@react-navigation/native"
import { observer } from "mobx-react-lite"
import { useEffect, useLayoutEffect, useState } from "react"
import { StyleSheet, View } from "react-native"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import { BackButton, headerTitleStyle, MenuButton } from "../../../components/header-controls"
import { useNavigation, useToday } from "../../../components/navigating"
import { Notice } from "../../../components/notice-screen"
import { useScreenClient } from "../../../components/screen-client"
import { Text } from "../../../components/text"
import { type TxKey, translate } from "../../../i18n"
import { useStores } from "../../../models"
import { type HostedPage, type PageTokens, pageAddress, readPageTokens } from "../../../models/hosted-pages"
import { WebPage } from "../../../platform/web-page"
import { color } from "../../../theme"
import { Waiting } from "../waiting"

type PageProps = { page: HostedPage; title: TxKey; hasMenu?: boolean; script?: string }

/** A page of the company's web host. It needs a network, and is opened again when the network returns. */
const Page = observer(function Page({ page, title, hasMenu, script }: PageProps) {
  const stores = useStores()
  const { authStore, networkInfoStore } = stores
  const { isLoginAsAdmin } = authStore
  const { top, bottom } = useSafeAreaInsets()
  const [tokens, setTokens] = useState<PageTokens>()
  const { isConnected } = networkInfoStore
  const today = useToday()
  // biome-ignore lint/correctness/useExhaustiveDependencies: a page that stayed open over night has yesterday's tokens
  useEffect(() => {
    if (!isConnected) return
    let isAwaited = true
    void readPageTokens(isLoginAsAdmin).then((read) => isAwaited && setTokens(read))
    return () => {
      isAwaited = false
      // After hours without network, the page needs new tokens.
      setTokens(undefined)
    }
  }, [isConnected, isLoginAsAdmin, today])

  const address = tokens?.access ? pageAddress(stores, page, tokens) : ""
  const isMenuShown = hasMenu && !isLoginAsAdmin
  return (
    // For an admin, the page is in a tab, and the tab bar below it keeps the distance.
    <View style={[styles.screen, !isLoginAsAdmin && { paddingBottom: bottom }]}>
      {isMenuShown && (
        <View style={[styles.bar, { marginTop: top }]}>
          <MenuButton />
        </View>
      )}
      {!isConnected ? (
        <Notice icon="cloud-offline-outline">
          <Text tx="webViewReports.offlineHint" style={styles.hint} />
        </Notice>
      ) : address === undefined ? (
        <Notice icon="lock-open-outline">
          <Text tx="common.errorOccurredTryAgain" style={styles.hint} />
        </Notice>
      ) : address ? (
        <WebPage address={address} title={translate(title)} script={script} loading={<Waiting />} />
      ) : (
        <Waiting />
      )}
    </View>
  )
})

export const RepReportsWebViewScreen = () => <Page page="reports" title="appDrawer.reports" hasMenu />
export const DashboardsWebViewScreen = () => <Page page="dashboards" title="appDrawer.dashboards" hasMenu />
export const TimelineWebViewScreen = () => <Page page="timeline" title="appDrawer.timeline" hasMenu />

/**
 * Hides the client's filter, since the address contains the client, and the title, which the header shows.
 */
const hideTwice = `
  for (const twice of ["#client-filter", ".adm-nav-bar-title"]) {
    const element = document.querySelector(twice)
    if (element) element.style.display = "none"
  }
  true`

/** The past visits to the selected client. */
export const HistoryScreen = () => {
  const navigation = useNavigation()
  const { showHeader } = (useRoute().params ?? {}) as { showHeader?: boolean }
  useScreenClient()
  useLayoutEffect(() => {
    navigation.setOptions({
      headerShown: showHeader !== false,
      title: translate("clientScreen.history"),
      headerTitleStyle,
      headerShadowVisible: false,
      headerLeft: () => <BackButton />,
    })
  }, [navigation, showHeader])
  return <Page page="history" title="clientScreen.history" script={hideTwice} />
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: color.background },
  bar: { flexDirection: "row" },
  hint: { textAlign: "center" },
})

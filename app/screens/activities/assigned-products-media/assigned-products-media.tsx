import { observer } from "mobx-react-lite"
import { useEffect, useState } from "react"
import { FlatList, StyleSheet, View } from "react-native"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import { Button } from "../../../components/button"
import { useLoading } from "../../../components/loading"
import { useNavigation } from "../../../components/navigating"
import { NoData } from "../../../components/no-data"
import { RequestPermissionAlert } from "../../../components/request-permission-alert"
import { useScreenClient } from "../../../components/screen-client"
import { ScreenHeader } from "../../../components/screen-header"
import { Text } from "../../../components/text"
import { TextInputSearch, useSearchIn } from "../../../components/text-input-search"
import { translate } from "../../../i18n"
import { type RootStore, useStores } from "../../../models"
import { links } from "../../../platform/links"
import { permissions } from "../../../platform/permissions"
import type { PermissionAnswer } from "../../../platform/permissions/types"
import { color } from "../../../theme"
import { capitalize, showFailure, showToast, showTryAgain } from "../../../utils"
import { openLocalDocument } from "../../../utils/media-folder"
import { bothNames } from "../../../utils/text"
import { FileRow } from "./file-row"
import { ProductCard } from "./product-card"

type File = RootStore["mediaStore"]["assignedProducts"][number]["assigned_media"][number]

/** The files about the visited client's products. Once downloaded, they can be shown offline. */
export const AssignedProductsMedia = observer(function AssignedProductsMedia() {
  const { mapStore, mediaStore, visitStore } = useStores()
  const { assignedProducts } = mediaStore
  const { bottom } = useSafeAreaInsets()
  const { text, setText, found } = useSearchIn(assignedProducts, bothNames)
  const [selectedId, setSelectedId] = useState("")
  useScreenClient()
  const { isLoading, load } = useLoading()
  const { permission, ask } = useStoragePermission(mediaStore.getAssignedProductsFromRealm)
  useEffect(() => () => mediaStore.resetStore(), [mediaStore])

  const selected = assignedProducts.find(({ _id }) => _id === selectedId) ?? assignedProducts[0]

  const _downloadAllItem = () => load(() => mediaStore.saveMedia(selected?.assigned_media ?? []))
  const _showItem = async (file: File) => {
    try {
      if (!(await mediaStore.isStillHere(file))) {
        showToast(translate("assignefProductsMedia.fileGone"), null, 3000, "warning")
        return
      }
      await mediaStore.markAsClicked(file)
      await openLocalDocument(file.path ?? "")
      // Not awaited: on a slow network, the file can be opened again meanwhile.
      void mediaStore.postClickedMedia(file, selected?._id ?? "", selected?.name ?? "").catch(() => {})
    } catch {
      // For a file that no application can open, the system's own message is too technical.
      showTryAgain()
    }
  }

  return (
    <View style={styles.screen}>
      {/* The visited client, since the selected one can change meanwhile. */}
      <ScreenHeader
        title={capitalize((visitStore.currentVisitData.visitClient ?? mapStore.selectedClient)?.name)}
      />
      <View style={styles.search}>
        <TextInputSearch placeholder={translate("common.search")} value={text} onChangeText={setText} />
      </View>
      <Text role="heading" tx="assignefProductsMedia.products" style={styles.heading} />
      {assignedProducts.length === 0 ? (
        <NoData noDataText={translate("salesOrderScreen.NoProducts")} />
      ) : (
        <>
          <FlatList
            horizontal
            data={found}
            keyExtractor={({ _id }) => _id}
            renderItem={({ item }) => (
              <ProductCard
                product={item}
                isSelected={item === selected}
                onPress={() => setSelectedId(item._id)}
              />
            )}
            ListEmptyComponent={<Text tx="common.noData" />}
            showsHorizontalScrollIndicator={false}
            keyboardShouldPersistTaps="handled"
            style={styles.products}
            contentContainerStyle={styles.productList}
          />
          <View style={styles.titleRow}>
            <Text role="heading" tx="assignefProductsMedia.title" style={styles.title} />
            <Button
              kind="plain"
              tx="assignefProductsMedia.downloadAll"
              color={color.azureRadiance}
              isBusy={isLoading}
              onPress={_downloadAllItem}
            />
          </View>
          <FlatList
            data={selected?.assigned_media}
            keyExtractor={({ _id }) => _id}
            renderItem={({ item }) => (
              <FileRow
                file={item}
                onDownload={() => void mediaStore.saveMedia([item]).catch(showFailure)}
                onOpen={() => _showItem(item)}
              />
            )}
            ListEmptyComponent={<NoData noDataText={translate("assignefProductsMedia.noMedia")} />}
            contentContainerStyle={{ flexGrow: 1, paddingBottom: bottom }}
          />
        </>
      )}
      <PermissionAlert permission={permission} ask={ask} />
    </View>
  )
})

/** Asks for the permission when the screen opens, and does the work once it is granted. */
const useStoragePermission = (work: () => Promise<unknown>) => {
  const [permission, setPermission] = useState<PermissionAnswer>("granted")
  const ask = async () => {
    const answer = await permissions.storage.ask()
    setPermission(answer)
    if (answer === "granted") await work()
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, when the screen opens
  useEffect(() => {
    ask().catch(() => {})
  }, [])
  return { permission, ask }
}

type PermissionAlertProps = ReturnType<typeof useStoragePermission>

const PermissionAlert = ({ permission, ask }: PermissionAlertProps) => {
  const navigation = useNavigation()
  const canAsk = permission === "denied"
  return (
    <RequestPermissionAlert
      isVisible={permission !== "granted"}
      message={translate(
        canAsk ? "assignefProductsMedia.storagePermiDenied" : "assignefProductsMedia.storagePermiBlocked",
      )}
      allowMessage={translate(canAsk ? "common.allow" : "appMonitoring.goToSettings")}
      denyMessage={translate(canAsk ? "common.deny" : "common.back")}
      handleAllow={() => void (canAsk ? ask().catch(() => {}) : links.appSettings())}
      handleDeny={() => navigation.goBack()}
    />
  )
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: color.background },
  search: { flexDirection: "row", paddingHorizontal: 16 },
  heading: { paddingHorizontal: 16, paddingVertical: 8, fontSize: 14, fontWeight: "bold" },
  // Otherwise, the list of files below would shrink it.
  products: { flexGrow: 0, flexShrink: 0 },
  productList: { gap: 12, paddingHorizontal: 16, paddingBottom: 8 },
  titleRow: {
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "space-between",
    paddingHorizontal: 16,
  },
  title: { fontSize: 14, fontWeight: "bold" },
})

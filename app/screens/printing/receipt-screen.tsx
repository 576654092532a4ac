import { useFocusEffect } from "@react-navigation/native"
import { observer } from "mobx-react-lite"
import { type ReactNode, useCallback, useEffect, useRef, useState } from "react"
import {
  ActivityIndicator,
  FlatList,
  Image,
  ScrollView,
  StyleSheet,
  useWindowDimensions,
  View,
} from "react-native"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import { FloatingButton, ROOM_FOR_FLOATING_BUTTON } from "../../components/floating-button"
import { IconButton } from "../../components/icon-button"
import { useLoading } from "../../components/loading"
import { useNavigation } from "../../components/navigating"
import { type ReceiptHandle, ReceiptPaper } from "../../components/receipt"
import { ScreenHeader } from "../../components/screen-header"
import { translate } from "../../i18n"
import { useStores } from "../../models"
import { releaseCapture } from "../../platform/capture"
import { reportError } from "../../platform/crash-reporter"
import { pdf } from "../../platform/pdf"
import { canPrintReceipts } from "../../platform/printer"
import { color } from "../../theme"
import { imageToBase64, showFailure } from "../../utils"
import { sleep } from "../../utils/device"

type Pictures = Awaited<ReturnType<ReceiptHandle["capture"]>>

/** Keeps only characters that are safe in a file name: Latin and Arabic letters, digits and blanks. */
export const cleanName = (name: string) => name.replace(/[^A-Za-z0-9_\u0621-\u064A\s]/g, "")

type ReceiptScreenProps = {
  /** The name of the shared file, without its extension. */
  fileName: string
  /** A draft can be shared, but not printed. */
  isDraft?: boolean
  /** Lets the caller offer other ways to share. `shareReceipt` shares the receipt itself. */
  onShare?: (shareReceipt: () => void) => void
  /** The layout of the receipt. */
  children: ReactNode
}

/** Shows a receipt as it will be printed, prints it, and shares it as a PDF. */
export const ReceiptScreen = observer(function ReceiptScreen({
  fileName,
  isDraft,
  onShare = (shareReceipt) => shareReceipt(),
  children,
}: ReceiptScreenProps) {
  const navigation = useNavigation()
  const { bluetoothManger, salesPaymentStore, settingsStore } = useStores()
  const { width } = useWindowDimensions()
  const { bottom } = useSafeAreaInsets()
  const paper = useRef<ReceiptHandle>(null)
  const [pictures, setPictures] = useState<Pictures>([])
  const { isLoading: isBusy, load } = useLoading()

  const drawnBefore = useRef<Pictures>([])
  const isWhole = useRef(false)

  useFocusEffect(
    useCallback(() => {
      if (isWhole.current) return
      let isWatched = true
      const show = async () => {
        const drawn = (await paper.current?.capture()) ?? []
        // The screen was left while drawing: these pictures are dropped, and drawn anew on the next focus.
        if (!isWatched) return release(drawn)
        drawnBefore.current = [...drawnBefore.current, ...drawn]
        setPictures(drawn)
      }
      const draw = async () => {
        // The lines show their units. Without the units, the receipt is printed all the same.
        await salesPaymentStore.getSalesMeasureUnits().catch(() => {})
        await show()
        // On a slow network, show the receipt at once, and draw it again when its pictures have loaded.
        if (paper.current?.isLoading()) {
          while (isWatched && paper.current?.isLoading()) await sleep(500)
          if (isWatched) await show()
        }
        isWhole.current = isWatched && drawnBefore.current.length > 0
      }
      draw().catch((error) => reportError("drawing a receipt", error))
      return () => {
        isWatched = false
      }
    }, [salesPaymentStore]),
  )
  // The earlier pictures are released only now, since they may have been in use for sharing.
  useEffect(() => () => release(drawnBefore.current), [])

  const print = async () => {
    if (!bluetoothManger.isConnected) return navigation.navigate("foundDevices")
    await load(async () => {
      const printed = (await paper.current?.capture(60_000)) ?? []
      const contents = await Promise.all(printed.map(({ address }) => imageToBase64(address)))
      release(printed)
      // Not awaited: the representative can go on while the printer works.
      bluetoothManger.printPictures(contents).catch(printFailed)
    })
  }
  const printFailed = (error: unknown) => {
    showFailure(error, 1500)
    bluetoothManger.setBluetoothStatus("idle")
  }

  const shareReceipt = () => {
    if (pictures.length)
      pdf.share(fileName, pictures).catch((error) => reportError("sharing a receipt", error))
  }

  return (
    <View style={styles.screen}>
      <ScreenHeader>
        <View style={styles.gap} />
        {canPrintReceipts && !isDraft && (
          <IconButton
            icon="printer"
            type="MaterialCommunityIcons"
            size={30}
            disabled={isBusy}
            onPress={print}
            style={styles.print}
          />
        )}
      </ScreenHeader>
      <View style={styles.content}>
        <View aria-hidden style={StyleSheet.absoluteFill}>
          <ScrollView>
            <ReceiptPaper ref={paper} width={settingsStore.printerWidth}>
              {children}
            </ReceiptPaper>
          </ScrollView>
        </View>
        {pictures.length > 0 ? (
          <FlatList
            data={pictures}
            keyExtractor={({ address }) => address}
            renderItem={({ item }) => (
              <Image
                source={{ uri: item.address }}
                style={{ width, height: (item.height * width) / item.width }}
              />
            )}
            style={styles.preview}
            contentContainerStyle={{ paddingBottom: ROOM_FOR_FLOATING_BUTTON + bottom }}
          />
        ) : (
          <View aria-busy style={[styles.preview, styles.loading]}>
            <ActivityIndicator size="large" color={color.loadingColor} />
          </View>
        )}
      </View>
      <FloatingButton
        iconName="share-social"
        iconType="Ionicons"
        label={translate("common.share")}
        color={isBusy ? color.disabled : color.primary}
        onPress={() => onShare(shareReceipt)}
      />
    </View>
  )
})

const release = (pictures: Pictures) => {
  for (const { address } of pictures) releaseCapture(address)
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: color.background },
  gap: { flex: 1 },
  print: { marginEnd: 12 },
  content: { flex: 1, overflow: "hidden" },
  preview: { flex: 1, backgroundColor: color.light },
  loading: { alignItems: "center", justifyContent: "center" },
})

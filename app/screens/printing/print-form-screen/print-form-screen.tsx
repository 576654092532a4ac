import { observer } from "mobx-react-lite"
import { useRef } from "react"
import { ActivityIndicator, StyleSheet, View } from "react-native"
import { ActionSheet } from "../../../components/action-sheet"
import { DialogCard } from "../../../components/dialog"
import { useLoading } from "../../../components/loading"
import { ScreenHeader } from "../../../components/screen-header"
import { Text } from "../../../components/text"
import { translate } from "../../../i18n"
import { useStores } from "../../../models"
import { color } from "../../../theme"
import { generateSyncId, sharePdfByUrl, showFailure, sleep } from "../../../utils"
import { cleanName, ReceiptScreen } from "../receipt-screen"
import { PrintForm } from "../receipts/print-form"

const betweenLooksMs = 4000
const patienceMs = 45_000

/** A filled form as a receipt. It can also be shared as a PDF that the back office makes. */
export const PrintFormScreen = observer(function PrintFormScreen() {
  const { formStore, representativeStore, salesPaymentStore, settingsStore } = useStores()
  const { clientOfHistory, selectedFormData, selectedFormHistory } = formStore
  const { logo, name_on_invoice, invoice_footer } = settingsStore.salesSetting
  const { isLoading: isConverting, load } = useLoading()
  const formatSheet = useRef<{ show(): void }>(null)
  const shareReceipt = useRef(() => {})

  const convert = async () => {
    const { _id } = await salesPaymentStore.postQuickConvertToPdf({
      document_id: selectedFormHistory._id,
      document_type: "form",
      sync_id: generateSyncId(),
    })
    const start = Date.now()
    for (;;) {
      const { state, print_media } = await salesPaymentStore.fetchPdfFile(_id)
      if (state === "completed" && print_media) return print_media.publicUrl
      if (Date.now() - start > patienceMs) throw new Error(translate("common.errorOccurredTryAgain"))
      await sleep(betweenLooksMs)
    }
  }
  /** The back office can take long. The PDF is shared even if the screen was left meanwhile. */
  const generatePdfFile = () =>
    load(
      convert,
      (address) => void sharePdfByUrl(address),
      (error) => showFailure(error, 3000),
    )

  const onSelectOption = (index: number) => [generatePdfFile, shareReceipt.current][index]?.()

  return (
    <View style={styles.screen}>
      <ReceiptScreen
        fileName={`${selectedFormHistory.serial_number?.formatted ?? ""}_${cleanName(name_on_invoice ?? "")}`}
        onShare={(share) => {
          shareReceipt.current = share
          // The back office can make a PDF only of a form that it has received.
          if (selectedFormHistory._id) formatSheet.current?.show()
          else share()
        }}
      >
        <PrintForm
          logo={logo}
          nameOnInvoice={name_on_invoice}
          invoiceFooter={invoice_footer}
          repName={representativeStore.repData.name}
          clientCode={clientOfHistory?.client_code}
          formattedAddress={clientOfHistory?.formatted_address}
          selectedFormHistory={selectedFormHistory}
          selectedFormData={selectedFormData}
        />
      </ReceiptScreen>
      {isConverting && (
        <View aria-busy aria-modal style={styles.converting}>
          <ScreenHeader isOverColor />
          <View style={styles.middle}>
            <DialogCard>
              <ActivityIndicator size="large" color={color.loadingColor} />
              <Text role="heading" tx="common.generatingPdf" style={styles.title} />
              <Text tx="common.waitForGeneratePdf" style={styles.text} />
            </DialogCard>
          </View>
        </View>
      )}
      <ActionSheet
        actionSheetRef={formatSheet}
        title={translate("common.shareFormat")}
        options={[
          translate("common.sharingA4"),
          translate("common.sharing3Inch"),
          translate("common.cancel"),
        ]}
        cancelButtonIndex={2}
        destructiveButtonIndex={2}
        onPress={(index) => void onSelectOption(index)}
      />
    </View>
  )
})

const styles = StyleSheet.create({
  screen: { flex: 1 },
  converting: { ...StyleSheet.absoluteFill, backgroundColor: "rgba(0, 0, 0, 0.9)" },
  middle: { flex: 1, alignItems: "center", justifyContent: "center" },
  title: { fontSize: 18, fontWeight: "bold", textAlign: "center" },
  text: { textAlign: "center" },
})

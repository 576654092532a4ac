import { useFocusEffect } from "@react-navigation/native"
import { observer } from "mobx-react-lite"
import { useCallback, useEffect, useMemo, useRef, useState } from "react"
import { StyleSheet, useColorScheme, View } from "react-native"
import { Button } from "../../../components/button"
import { DateTimePicker } from "../../../components/date-time-picker"
import { useFetching } from "../../../components/loading"
import { PhotoField } from "../../../components/photo-field"
import { VisionCamera } from "../../../components/vision-camera"
import { translate } from "../../../i18n"
import { useStores } from "../../../models"
import { color } from "../../../theme"
import { readNumber, showAlert, showTryAgain } from "../../../utils"
import { patienceMs, withinTime } from "../../../utils/time-limit"
import { BankSheet, showBanks } from "./bank-sheet"
import { Card, Field } from "./card"

type BankInformationProps = {
  /** The address of the cheque's photo; empty without one. */
  photo: string
  onPhoto: (photo: string) => void
}

/** The details of a cheque, and its photo. */
export const BankInformation = observer(function BankInformation({ photo, onPhoto }: BankInformationProps) {
  const { salesPaymentStore } = useStores()
  const { bank, chequedueDate, chequeNumber } = salesPaymentStore
  const [number, setNumber] = useState(chequeNumber ? `${chequeNumber}` : "")
  const [isDateAsked, setIsDateAsked] = useState(false)
  const [isCameraOpen, setIsCameraOpen] = useState(false)
  const isDark = useColorScheme() === "dark"
  const picture = useMemo(() => ({ uri: photo }), [photo])

  /** Whether the list was loaded: before, an empty one doesn't mean that there are no banks. */
  const isListKnown = useRef(false)
  const { isLoading, load } = useFetching()
  const getBanks = async () => {
    await salesPaymentStore.getClientBankList()
    isListKnown.current = true
  }
  const areBanksUnknown = () => !isListKnown.current && salesPaymentStore.bankListArray.length === 0
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, when the screen opens
  useEffect(() => {
    if (areBanksUnknown()) getBanks().catch(() => {})
  }, [])

  const offerBanks = () => {
    if (salesPaymentStore.bankListArray.length > 0) return showBanks()
    return showAlert({
      title: translate("common.warning"),
      message: translate("clientChequePaymentScreen.bankListEmputy"),
      cancelable: true,
    })
  }
  // If the representative opens the banks before the list has come, wait for it.
  const chooseBank = () =>
    areBanksUnknown()
      ? load(() => withinTime(patienceMs, "The banks don't come", getBanks), offerBanks, showTryAgain)
      : offerBanks()
  // Stored while typing, since the button above can be pressed while the keyboard is open.
  const typedNumber = readNumber(number)
  const read = Number.isInteger(typedNumber) && typedNumber > 0 ? typedNumber : 0
  useFocusEffect(useCallback(() => salesPaymentStore.updateChequeNumber(read), [salesPaymentStore, read]))
  const checkNumber = () => {
    if (read) return
    return showAlert({
      title: translate("clientChequePaymentScreen.invalidChuqueNumber"),
      message: translate("clientChequePaymentScreen.invalidChequemessage"),
    })
  }

  return (
    <Card icon="bank" tx="clientChequePaymentScreen.bankInfo">
      <View style={styles.row}>
        <Button
          kind="outlined"
          text={bank || translate("clientChequePaymentScreen.bankName")}
          icon="chevron-down"
          isBusy={isLoading}
          onPress={chooseBank}
          style={styles.half}
          textStyle={styles.choice}
        />
        <Button
          kind="outlined"
          text={chequedueDate || translate("salesOrderCartScreen.SelectDate")}
          icon="calendar"
          onPress={() => setIsDateAsked(true)}
          style={styles.half}
          textStyle={styles.choice}
        />
      </View>
      <View style={styles.row}>
        <Field
          defaultValue={salesPaymentStore.chequeBranchName}
          placeholder={translate("clientChequePaymentScreen.bankBranch")}
          onChangeText={salesPaymentStore.updateBranchName}
          style={styles.hinted}
        />
        <Field
          value={number}
          placeholder={translate("clientChequePaymentScreen.chequeNumber")}
          inputMode="numeric"
          onChangeText={setNumber}
          onBlur={checkNumber}
          style={styles.hinted}
        />
      </View>
      <Field
        defaultValue={salesPaymentStore.chequedrawerName}
        placeholder={translate("clientChequePaymentScreen.drawerName")}
        onChangeText={salesPaymentStore.updateDrawerName}
      />
      <Button
        kind="outlined"
        tx="clientChequePaymentScreen.uploadPhoto"
        icon="camera-outline"
        onPress={() => setIsCameraOpen(true)}
      />
      {!!photo && (
        <PhotoField
          name={translate("clientChequePaymentScreen.chequePhoto")}
          preset="square"
          color={color.primary}
          imageSource={picture}
          onCameraPress={() => setIsCameraOpen(true)}
          onClosePress={() => onPhoto("")}
          style={styles.photo}
        />
      )}

      <DateTimePicker
        usePickerOnly
        showDatePicker={isDateAsked}
        hidePicker={() => setIsDateAsked(false)}
        closeAfterConfirm
        isDarkModeEnabled={isDark}
        onConfirm={(date) => date && salesPaymentStore.updateDeliveryDate(date)}
      />
      {isCameraOpen && (
        <VisionCamera isVisible onClose={() => setIsCameraOpen(false)} handleCapturePress={onPhoto} />
      )}
      <BankSheet />
    </Card>
  )
})

const styles = StyleSheet.create({
  row: { flexDirection: "row", flexWrap: "wrap", gap: 8 },
  half: { flex: 1 },
  // On a narrow phone, each field gets its own line, so that its placeholder isn't cut off.
  hinted: { flexGrow: 1, flexBasis: 152 },
  choice: { fontSize: 14 },
  photo: { marginTop: 28 },
})

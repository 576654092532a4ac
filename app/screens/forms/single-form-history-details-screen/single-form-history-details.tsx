import { type RouteProp, useRoute } from "@react-navigation/native"
import { observer } from "mobx-react-lite"
import { useState } from "react"
import { FlatList, StyleSheet, useWindowDimensions, View } from "react-native"
import { AnswerRow, Question, shownAnswers } from "../../../components/answers"
import { IconButton } from "../../../components/icon-button"
import { ImageViewer } from "../../../components/image-viewer"
import { useNavigation } from "../../../components/navigating"
import { Photo } from "../../../components/photo"
import { Pressable } from "../../../components/pressable"
import { ScreenHeader } from "../../../components/screen-header"
import { translate } from "../../../i18n"
import { useStores } from "../../../models"
import { canPrintReceipts } from "../../../platform/printer"
import { color } from "../../../theme"
import { showFailure } from "../../../utils"
import type { NamedAnswer } from "../../../utils/form-answers"

type Params = { title?: string; _handlePrinterPress?: () => void } | undefined

/** The answers of one submitted form. */
export const SingleFormHistoryDetails = observer(function SingleFormHistoryDetails() {
  const { navigate } = useNavigation()
  const { params } = useRoute<RouteProp<{ route: Params }>>()
  const { height } = useWindowDimensions()
  const { bluetoothManger, formStore } = useStores()
  const { client_name, serial_number, results } = formStore.selectedFormHistory
  const [picture, setPicture] = useState<string>()

  const print = async () => {
    if (!bluetoothManger.isConnected) return navigate("foundDevices")
    bluetoothManger.setBluetoothStatus("sending")
    try {
      await formStore.printHistoryForms()
    } catch (error) {
      showFailure(error, 3000)
    }
    bluetoothManger.setBluetoothStatus("idle")
  }

  const drawPicture = ({ name, value }: NamedAnswer) => (
    <Pressable role="button" aria-label={name} onPress={() => setPicture(`${value ?? ""}`)}>
      <Question text={name}>
        <Photo address={`${value ?? ""}`} style={styles.picture} />
      </Question>
    </Pressable>
  )

  return (
    <View style={styles.screen}>
      <ScreenHeader
        titleSize={15}
        title={params?.title || `${client_name ?? ""} / ${serial_number?.formatted ?? ""}`}
      >
        {canPrintReceipts && (
          <IconButton
            icon="print"
            label={translate("bluetooth.print")}
            disabled={bluetoothManger.isSending}
            onPress={params?._handlePrinterPress ?? print}
            style={styles.print}
          />
        )}
      </ScreenHeader>
      <FlatList
        data={shownAnswers(results, ["photo"])}
        keyExtractor={({ key }) => key}
        renderItem={({ item }) => <AnswerRow answer={item} picture={drawPicture} />}
        showsVerticalScrollIndicator={false}
        contentContainerStyle={[styles.answers, { paddingBottom: height / 10 }]}
      />
      {picture && <ImageViewer isVisible images={[picture]} onClose={() => setPicture(undefined)} />}
    </View>
  )
})

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: color.background },
  print: { marginEnd: 8 },
  answers: { gap: 20, paddingTop: 8 },
  picture: { width: 100, height: 100 },
})

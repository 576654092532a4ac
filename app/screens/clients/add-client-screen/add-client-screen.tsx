import { type ParamListBase, useNavigation, usePreventRemove } from "@react-navigation/native"
import type { NativeStackNavigationProp } from "@react-navigation/native-stack"
import { observer } from "mobx-react-lite"
import { useEffect, useMemo, useRef, useState } from "react"
import { Keyboard, SectionList, StyleSheet, View } from "react-native"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import { SheetManager } from "../../../components/bottom-sheet"
import { HeaderAction } from "../../../components/header-controls"
import { Loading } from "../../../components/loading"
import { ScreenHeader } from "../../../components/screen-header"
import { Text } from "../../../components/text"
import { translate } from "../../../i18n"
import { useStores } from "../../../models"
import { color } from "../../../theme"
import { showFailure } from "../../../utils"
import { Dialogs } from "./dialogs"
import { Field } from "./field"
import {
  clientInfoList,
  contactInfoList,
  type Entry,
  itemType,
  locationInfoList,
  serverNameOf,
} from "./fields"
import type { RowProps } from "./row"
import { useDialogs } from "./use-dialogs"
import { ValidationErrors } from "./validation-errors"

const titles = {
  add: "clientDetails.addClient",
  update: "clientDetails.editClient",
  view: "clientDetails.viewClient",
} as const

/** The form of one client. Whoever opens it has prepared the client store before. */
export const AddClientScreen = observer(function AddClientScreen() {
  const navigation = useNavigation<NativeStackNavigationProp<ParamListBase>>()
  const { clientStore, networkInfoStore, tagStore } = useStores()
  const { bottom } = useSafeAreaInsets()
  const { mode, readOnly } = clientStore
  const dialogs = useDialogs()
  const [step, setStep] = useState<"filling" | "saving" | "saved">("filling")

  useEffect(() => {
    for (const type of ["client", "area"]) tagStore.searchForTags("", type).catch(showFailure)
    return () => clientStore.resetStore()
  }, [clientStore, tagStore])

  // Who leaves meanwhile would never learn whether the client was saved.
  usePreventRemove(step === "saving", () => {})
  useEffect(() => {
    if (step === "saved") navigation.goBack()
  }, [step, navigation])

  const onSaveButtonPressed = async () => {
    Keyboard.dismiss()
    setStep("saving")
    try {
      const answer = await (mode === "add" ? clientStore.addNewClient() : clientStore.updateClient())
      if (answer === true) return setStep("saved")
      SheetManager.show("validationErrors")
    } catch (error) {
      showFailure(error)
    }
    setStep("filling")
  }

  return (
    <View style={styles.screen}>
      <ScreenHeader titleTx={titles[mode]}>
        {!readOnly &&
          HeaderAction(
            () => void onSaveButtonPressed(),
            translate(mode === "add" ? "common.save" : "common.update"),
            styles.save,
            !networkInfoStore.isConnected,
          )}
      </ScreenHeader>
      <Fields dialogs={dialogs} bottom={bottom} />
      <Dialogs dialogs={dialogs} />
      <Loading
        modalVisible={step !== "filling"}
        translateKey={mode === "add" ? "clientDetails.addClient" : "clientDetails.editClient"}
      />
    </View>
  )
})

type FieldsProps = { dialogs: ReturnType<typeof useDialogs>; bottom: number }

const Fields = ({ dialogs, bottom }: FieldsProps) => {
  const navigation = useNavigation<NativeStackNavigationProp<ParamListBase>>()
  const { clientStore } = useStores()
  const { openCamera, openDate, openPicker, openPicture, loadingEntry } = dialogs

  const form = useMemo<RowProps["form"]>(
    () => ({
      openCamera,
      openDate,
      openPicker,
      openPicture,
      openMap: () => navigation.navigate("mapViewClientScreen"),
      inputs: new Map(),
    }),
    [openCamera, openDate, openPicker, openPicture, navigation],
  )
  // Which fields there are was settled before the form opened.
  const [sections] = useState(() => [
    { title: translate("clientDetails.clientInformation"), data: clientInfoList as Entry[] },
    { title: translate("clientDetails.locationInformation"), data: locationInfoList },
    { title: translate("clientDetails.contactInformation"), data: contactInfoList },
    {
      title: translate("clientDetails.CUSTOMFIELDS"),
      data: clientStore.client.customFields.map(({ value: _, ...field }, place) => ({ ...field, place })),
    },
  ])

  const list = useRef<SectionList<Entry>>(null)
  /** Shows the first field that the back office refused. */
  const showRefused = () => {
    const { validationErrorsObject } = clientStore
    for (const [sectionIndex, { data }] of sections.entries()) {
      const refused = data.findIndex((entry) => serverNameOf(entry) in validationErrorsObject)
      if (refused < 0) continue
      // The heading of a section counts as its first row.
      return list.current?.scrollToLocation({ sectionIndex, itemIndex: refused + 1, viewPosition: 0.3 })
    }
  }

  return (
    <>
      <SectionList<Entry>
        ref={list}
        sections={sections}
        extraData={loadingEntry}
        keyExtractor={({ _id }) => `${_id}`}
        renderSectionHeader={({ section }) => (
          <Text role="heading" style={styles.heading}>
            {section.title}
          </Text>
        )}
        renderItem={({ item, index, section }) => {
          const next = section.data[index + 1]
          return (
            <Field
              entry={item}
              next={next && itemType(next) === "string" ? next : undefined}
              isLoading={loadingEntry === item}
              form={form}
            />
          )
        }}
        initialNumToRender={20}
        stickySectionHeadersEnabled={false}
        keyboardShouldPersistTaps="handled"
        automaticallyAdjustKeyboardInsets
        contentContainerStyle={{ paddingBottom: bottom + 24 }}
        // A field that was never near the screen: the sheet has named it.
        onScrollToIndexFailed={() => {}}
      />
      <ValidationErrors onClose={showRefused} />
    </>
  )
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: color.background },
  save: { fontWeight: "bold" },
  heading: {
    paddingTop: 20,
    paddingBottom: 6,
    paddingHorizontal: 16,
    fontSize: 13,
    fontWeight: "bold",
    color: color.palette.grey_600,
    backgroundColor: color.greyBackground,
  },
})

/*
 * Shows the form of one client for adding, updating or only viewing, while the client store holds
 * the mode and the values. The screen component owns the header, the sending and the clean-up;
 * `Fields` lays the entries out in four sections and hands each to `ClientField`, which puts the
 * reason of a refusal beneath it. Saving goes through the store: a refusal opens the sheet with
 * the errors, and new errors in the store make the list scroll to the first field concerned. The
 * sections are built at the first render, so the store has to be filled before that.
 */
import { observer } from "mobx-react-lite"
import { useEffect, useMemo, useRef, useState } from "react"
import { Keyboard, SectionList, StyleSheet, View } from "react-native"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import { SheetManager } from "../../../components/bottom-sheet"
import { Field, type FieldProps, FieldsFrame } from "../../../components/fields"
import { HeaderAction } from "../../../components/header-controls"
import { Loading } from "../../../components/loading"
import { useNavigation } from "../../../components/navigating"
import { ScreenHeader } from "../../../components/screen-header"
import { useSending } from "../../../components/sending"
import { Text } from "../../../components/text"
import { translate } from "../../../i18n"
import { useStores } from "../../../models"
import { color } from "../../../theme"
import { showFailure, showToast } from "../../../utils"
import {
  clientInfoList,
  contactInfoList,
  customEntry,
  type Entry,
  locationInfoList,
  serverNameOf,
} from "./fields"
import { answersOf, kinds } from "./kinds"
import { useOwnForm } from "./use-own-form"
import { ValidationErrors } from "./validation-errors"

const titles = {
  add: "clientDetails.addClient",
  update: "clientDetails.editClient",
  view: "clientDetails.viewClient",
} as const

/** The form of one client. The screen that opens it prepares the client store before. */
export const AddClientScreen = observer(function AddClientScreen() {
  const navigation = useNavigation()
  const { clientStore, networkInfoStore, tagStore } = useStores()
  const { bottom } = useSafeAreaInsets()
  const { mode, readOnly } = clientStore
  const { isSending, send } = useSending()
  useOwnForm()

  // The two searches run side by side, each with its own catch, so a failure of one is shown and
  // the other still goes on. The clean-up resets the store when the screen unmounts; otherwise the
  // values of this client would stay behind in it.
  useEffect(() => {
    for (const type of ["client", "area"]) tagStore.searchForTags("", type).catch(showFailure)
    return () => clientStore.resetStore()
  }, [clientStore, tagStore])

  const onSaveButtonPressed = () => {
    Keyboard.dismiss()
    return send(async () => {
      const answer = await (mode === "add" ? clientStore.addNewClient() : clientStore.updateClient())
      // Any answer but `true` counts as a refusal. The sheet opens, no toast is shown, and the
      // form stays open with what was typed.
      if (answer !== true) return void SheetManager.show("validationErrors")
      const saved = mode === "add" ? "clientDetails.clientAddd" : "clientDetails.clientUpdted"
      showToast(translate(saved), null, 2000, "success")
      return navigation.goBack
    }, showFailure)
  }

  return (
    <View style={styles.screen}>
      <ScreenHeader titleTx={titles[mode]}>
        {!readOnly &&
          HeaderAction(
            () => onSaveButtonPressed(),
            translate(mode === "add" ? "common.save" : "common.update"),
            styles.save,
            !networkInfoStore.isConnected,
          )}
      </ScreenHeader>
      <Fields bottom={bottom} />
      <Loading
        modalVisible={isSending}
        translateKey={mode === "add" ? "clientDetails.addClient" : "clientDetails.editClient"}
      />
    </View>
  )
})

/**
 * An observer of its own: a change in the store that only the fields read redraws the list, but
 * not the header and the rest of the screen.
 */
const Fields = observer(function Fields({ bottom }: { bottom: number }) {
  const stores = useStores()
  const { clientStore } = stores
  // The same object for as long as `stores` is the same, so the frame doesn't get new answers on
  // each render.
  const answers = useMemo(() => answersOf(stores), [stores])
  // Computed once: neither the fields nor `location_verified` change while the form is open.
  const [sections] = useState(() => [
    { title: translate("clientDetails.clientInformation"), data: clientInfoList as Entry[] },
    {
      title: translate("clientDetails.locationInformation"),
      data: locationInfoList.map((entry) => ({ ...entry, readOnly: clientStore.client.location_verified })),
    },
    { title: translate("clientDetails.contactInformation"), data: contactInfoList },
    {
      title: translate("clientDetails.CUSTOMFIELDS"),
      data: clientStore.client.customFields.map(customEntry),
    },
  ])

  const list = useRef<SectionList<Entry>>(null)
  const { validationErrorsObject } = clientStore
  // Scrolls to the first field that the back office refused.
  useEffect(() => {
    // Goes through the sections in the order in which they are shown, and leaves the loop at the
    // first hit.
    for (const [sectionIndex, { data }] of sections.entries()) {
      // Compares by the back office's names, not by the form's keys. With errors for client_code
      // and email, the first section gives refused = 1, so the list scrolls to section 0, row 2,
      // and the email further down isn't looked at.
      const refused = data.findIndex((entry) => serverNameOf(entry) in validationErrorsObject)
      if (refused < 0) continue
      // The heading of a section counts as its first row.
      list.current?.scrollToLocation({ sectionIndex, itemIndex: refused + 1, viewPosition: 0.3 })
      return
    }
  }, [sections, validationErrorsObject])

  return (
    <FieldsFrame kinds={kinds} answers={answers} isReadOnly={clientStore.readOnly}>
      <SectionList<Entry>
        ref={list}
        sections={sections}
        keyExtractor={({ _id }) => `${_id}`}
        renderSectionHeader={({ section }) => (
          <Text role="heading" style={styles.heading}>
            {section.title}
          </Text>
        )}
        renderItem={({ item, index, section }) => {
          // The following field is passed on only if it is typed and in the same section. After
          // the name comes the client code, a text field, so it is passed; after the client code
          // comes the chain switch, so nothing is. In the last row of a section `next` is
          // undefined.
          const next = section.data[index + 1]
          return <ClientField field={item} next={next && isTyped(next) ? next : undefined} />
        }}
        initialNumToRender={20}
        stickySectionHeadersEnabled={false}
        keyboardShouldPersistTaps="handled"
        automaticallyAdjustKeyboardInsets
        contentContainerStyle={{ paddingBottom: bottom + 24 }}
        // The row isn't laid out yet. The sheet with the errors names the field anyway.
        onScrollToIndexFailed={() => {}}
      />
      <ValidationErrors />
    </FieldsFrame>
  )
})

/**
 * A company's own fields can be numbers, while the fixed ones that are typed are all of type text.
 */
const isTyped = ({ type }: Entry) => type === "text" || type === "number"

/** A field, with the back office's reason if it was refused. */
const ClientField = observer(function ClientField({ field, next }: FieldProps<Entry>) {
  const { validationErrorsObject } = useStores().clientStore
  // Read in the row's own observer, so that a new error reaches the row although its entry is
  // still the same object. For a field that wasn't refused it is undefined and nothing is added.
  const error = validationErrorsObject[serverNameOf(field)]
  return (
    <View style={styles.field}>
      <Field field={field} next={next} />
      {!!error && <Text role="alert" style={styles.error}>{` *${error}`}</Text>}
    </View>
  )
})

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
  field: { borderBottomWidth: StyleSheet.hairlineWidth, borderBottomColor: color.line },
  error: { paddingHorizontal: 16, paddingBottom: 10, fontSize: 13, lineHeight: 18, color: color.danger },
})

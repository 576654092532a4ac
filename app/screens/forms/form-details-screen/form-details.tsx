/*
 * Shows the form selected in `formStore`, lets the user fill it in and submits the answers for the
 * job named in the route. The rows of the store pass through `fieldsOf` to the list as a steady
 * set of fields. A card reads and writes its answer through `answersOf`, which finds the matching
 * row again by its position. On submit, `ask` checks the rows, then `submit` turns them into a
 * result with `resultsOf` and leaves the screen whether sending worked or not.
 */
import { useFocusEffect, useRoute } from "@react-navigation/native"
import { computed, runInAction } from "mobx"
import { observer } from "mobx-react-lite"
import { useCallback, useEffect, useMemo, useRef, useState } from "react"
import { ActivityIndicator, FlatList, Keyboard, StyleSheet, useWindowDimensions, View } from "react-native"
import { BlockUiOverlay } from "../../../components/block-ui-overlay"
import { type Answers, Field, FieldsFrame, missingFields, sentAnswer } from "../../../components/fields"
import { HeaderAction } from "../../../components/header-controls"
import { useLasting } from "../../../components/loading"
import { useNavigation } from "../../../components/navigating"
import { NoData } from "../../../components/no-data"
import { ScreenHeader } from "../../../components/screen-header"
import { useSending } from "../../../components/sending"
import { TextInputSearch, useSearchIn } from "../../../components/text-input-search"
import { translate } from "../../../i18n"
import { type RootStore, useStores } from "../../../models"
import { beginJob } from "../../../models/job-store/by-job"
import { getJobNavigationParams } from "../../../models/job-store/visit-jobs"
import { canPrintReceipts } from "../../../platform/printer"
import { color } from "../../../theme"
import { showAlert, showFailure, showToast } from "../../../utils"
import type { FormAnswers, FormFieldType } from "../../../utils/form-answers"
import { type Change, type FormField, kinds, RequiredMarks } from "./kinds"

/**
 * Reads the answer to be submitted. The cards get `state` instead, through `answersOf`, because
 * what they show can differ from what is sent.
 */
const given = { valueOf: ({ payload }: FormField) => payload }

/**
 * Builds one entry per answered row under the key of the row. A false or a zero is still a value
 * and stays in; if two rows had the same key, the later one would win.
 */
const resultsOf = (rows: readonly FormField[]): FormAnswers =>
  Object.fromEntries(
    rows.flatMap((row) => {
      // Turns null into undefined, so that the one check below drops both.
      const value = sentAnswer(row, kinds, given) ?? undefined
      const type = row.type as FormFieldType
      return value === undefined ? [] : [[row.key, { label: row.name, type, value }]]
    }),
  )

/** The fields of the form. `rows` changes with each answer, but the fields only with their options. */
const fieldsOf = ({ formStore }: RootStore) =>
  computed(() => formStore.rows, {
    // Options are compared by identity and position. While someone types they stay the same, so
    // the computed keeps its old array and the memos that depend on it aren't rebuilt. The kept
    // fields can therefore carry outdated answers: read those from `formStore.rows`.
    equals: (before, now) =>
      before.length === now.length && before.every(({ options }, index) => options === now[index]?.options),
  })

/**
 * Connects the cards with the store. The position of a field in `fields` serves as the index into
 * `formStore.rows`, so both must have the same order: with the keys a, b, c, field b reads and
 * writes row 1.
 */
const answersOf = (
  { formStore }: RootStore,
  fields: readonly FormField[],
  job: Parameters<typeof beginJob>[0],
): Answers<FormField> => {
  const places = new Map(fields.map(({ key }, index) => [key, index]))
  const placeOf = ({ key }: FormField) => places.get(key) ?? -1
  return {
    // Looks the row up at the time of the call, to get the current state. A field that isn't in
    // the list has place -1, finds no row and gives undefined.
    valueOf: (field) => formStore.rows[placeOf(field)]?.state,
    write(field, change) {
      // Runs with each answer and isn't awaited, so storing the answer doesn't wait for the job.
      void beginJob(job)
      const { state, payload } = change as Change
      // One action for both updates: no observer sees the new state together with the old payload.
      runInAction(() => {
        formStore.updateFieldState(state, placeOf(field))
        formStore.updatePayload(payload, placeOf(field))
      })
    },
  }
}

/** The selected form. It is filled in here and submitted as an activity of the visit. */
export const FormDetails = observer(function FormDetails() {
  const navigation = useNavigation()
  const { request } = getJobNavigationParams(useRoute())
  const { job_id } = request
  const stores = useStores()
  const { formStore } = stores
  // Keeps the form that was selected at the first render, even if the selection in the store
  // changes later.
  const [form] = useState(formStore.selectedFormData)
  const { formId = "", formTitle = "" } = form
  const { height } = useWindowDimensions()
  const [areMarksShown, setAreMarksShown] = useState(false)
  const { isSending, send } = useSending()
  // Loading during a submit doesn't count as opening, otherwise the list would be unmounted while
  // the answers are being sent.
  const isOpening = formStore.isLoading && !isSending
  const isWaiting = useLasting(formStore.isLoading || isSending)
  // The computed must survive between renders, since it needs its previous value to compare with.
  const fields = useMemo(() => fieldsOf(stores), [stores]).get()
  const answers = useMemo(() => answersOf(stores, fields, { job_id }), [stores, fields, job_id])
  // The search narrows only what is shown. Checking and submitting use all rows of the store.
  const { text, setText, found } = useSearchIn(fields, ({ name }) => name)

  // A notification's work order can open another form above this screen: select this one again.
  useFocusEffect(useCallback(() => formStore.updateSelectedFormData(form), [formStore, form]))
  // The receipt still needs the selected form.
  const isPrinted = useRef(false)
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, for the form with which the screen opened
  useEffect(() => {
    // Cleanup belongs to the first render, so it would see an old state value. `isPrinted` is a
    // ref for this reason.
    void formStore.getFormDetails(formId)
    return () => {
      if (!isPrinted.current) formStore.resetSelectedFormDetailsState()
    }
  }, [])

  const submit = (isToPrint: boolean) =>
    send(async () => {
      try {
        // Takes the rows from the store, not `fields`, whose payloads may be outdated.
        const result = await formStore.makeResult(resultsOf(formStore.rows), request)
        await formStore.submitNewForm(result, isToPrint)
      } catch (error) {
        // The answers are kept, and shown when the form is opened again.
        showFailure(error, 1500)
        // `isPrinted` is still false here, so unmounting resets the selected form details.
        return navigation.goBack
      }
      showToast(translate("formDetails.formSubmitted"), null, 2000, "success")
      isPrinted.current = isToPrint
      // `replace` removes this screen, so going back from printing doesn't lead to the submitted
      // form. The ref is set first because the cleanup reads it.
      return isToPrint ? () => navigation.replace("printFormScreen") : navigation.goBack
    })

  const ask = () => {
    Keyboard.dismiss()
    const { rows } = formStore
    // Without rows nothing could be missing, and the question below would offer to submit an empty
    // form.
    if (rows.length === 0) return showToast(translate("clientScreen.refreshFormJob"), null, 3000, "warning")
    // Stays on from the first attempt, so the required cards keep their words after the toast has
    // gone.
    setAreMarksShown(true)
    if (missingFields(rows, kinds, given).length > 0)
      return showToast(translate("formsScreen.pleaseFillAllFields"), null, 2000, "danger")
    return showAlert({
      title: translate("formDetails.submitAlertTitle"),
      buttons: [
        { text: translate("formDetails.submit"), onPress: () => void submit(false) },
        ...(canPrintReceipts
          ? [{ text: translate("formDetails.submitAndPrint"), onPress: () => void submit(true) }]
          : []),
        { text: translate("common.cancel"), style: "cancel" },
      ],
      cancelable: true,
    })
  }

  // While sending, the list ignores touches, so the answers can't be changed by hand under a
  // running submit. Rows whose type has no entry in `kinds` aren't drawn.
  return (
    <View style={styles.screen}>
      <ScreenHeader title={formTitle}>
        {HeaderAction(ask, translate("common.submit"), styles.submit, formStore.isLoading || isSending)}
      </ScreenHeader>
      <View style={styles.search}>
        <TextInputSearch placeholder={translate("common.search")} value={text} onChangeText={setText} />
      </View>
      {formStore.hasError && fields.length === 0 && (
        <NoData noDataText={translate("clientScreen.refreshFormJob")} />
      )}
      {!isOpening && (
        <FieldsFrame kinds={kinds} answers={answers}>
          <RequiredMarks value={areMarksShown}>
            <FlatList
              data={found.filter(({ type }) => kinds[type])}
              keyExtractor={({ key }) => key}
              renderItem={renderCard}
              windowSize={5}
              keyboardShouldPersistTaps="handled"
              automaticallyAdjustKeyboardInsets
              pointerEvents={isSending ? "none" : "auto"}
              contentContainerStyle={[styles.cards, { paddingBottom: height / 5 }]}
            />
          </RequiredMarks>
        </FieldsFrame>
      )}
      {isWaiting && (
        <BlockUiOverlay>
          <ActivityIndicator size="large" color={color.primary} />
        </BlockUiOverlay>
      )}
    </View>
  )
})

/**
 * Defined outside the component, so the list gets the same function at each render.
 */
const renderCard = ({ item }: { item: FormField }) => (
  <View style={styles.card}>
    <Field field={item} />
  </View>
)

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: color.background },
  submit: { paddingStart: 8, fontWeight: "bold" },
  search: { flexDirection: "row", paddingHorizontal: 16 },
  cards: { gap: 12, padding: 16 },
  card: {
    padding: 12,
    borderWidth: 1,
    borderColor: color.line,
    borderRadius: 10,
    backgroundColor: color.light,
  },
})

import { useFocusEffect, useRoute } from "@react-navigation/native"
import { observer } from "mobx-react-lite"
import { useCallback, useLayoutEffect, useRef, useState } from "react"
import { StyleSheet, View } from "react-native"
import { ActivityScreen } from "../../../components/activity-screen"
import { Field, FieldsFrame } from "../../../components/fields"
import { useScreenClient } from "../../../components/screen-client"
import { Text } from "../../../components/text"
import { translate } from "../../../i18n"
import { useStores } from "../../../models"
import { color } from "../../../theme"
import { isolated, showToast } from "../../../utils"
import { answersOf, fields, kinds } from "./reminder-fields"

/** Creates a reminder about the selected client, or shows an existing one. */
export const AddReminderScreen = observer(function AddReminderScreen() {
  const { type }: { type?: string } = useRoute().params ?? {}
  const isNew = type !== "edit"
  const stores = useStores()
  const { mapStore, networkInfoStore, reminderStore } = stores
  const { isEditble } = reminderStore
  const [answers] = useState(() => answersOf(stores))
  useScreenClient()

  // A layout effect, since the form would otherwise show the previous reminder for a moment.
  useLayoutEffect(() => {
    if (!isNew) return
    reminderStore.clearReminder()
    reminderStore.updateReminderVisibilty("public")
  }, [isNew, reminderStore])

  // A notification can open another client's reminder above this screen. The store holds only one form: this
  // one is kept meanwhile, and restored.
  const kept = useRef<object>(undefined)
  useFocusEffect(
    useCallback(() => {
      if (kept.current) reminderStore.reopenForm(kept.current)
      return () => {
        kept.current = reminderStore.keepForm()
      }
    }, [reminderStore]),
  )

  const save = async () => {
    if (isNew) {
      await reminderStore.addReminder()
      // Otherwise, a representative who misses the reminder in the list would write it again.
      showToast(translate("reminderScreen.reminderSaved"), null, 3000, "success")
    } else {
      await reminderStore.updateReminder()
      if (!networkInfoStore.isConnected) showToast(translate("common.waitingToBeSent"), null, 2000, "info")
    }
    return true
  }

  return (
    <ActivityScreen
      titleTx={isNew ? "reminderScreen.addReminder" : "reminderScreen.editReminder"}
      submitTx={isEditble ? "common.save" : null}
      submittingTx="reminderScreen.addingReminder"
      onSubmit={save}
    >
      <Text>{`${translate("reminderScreen.addingReminderTo")} ${isolated(mapStore.selectedClient?.name ?? "")}`}</Text>
      <FieldsFrame kinds={kinds} answers={answers} isReadOnly={!isEditble}>
        <View style={styles.fields}>
          {fields.map((field) => (
            <View key={field.key} style={styles.field}>
              <Field field={field} />
            </View>
          ))}
        </View>
      </FieldsFrame>
    </ActivityScreen>
  )
})

const styles = StyleSheet.create({
  // The rows reach from edge to edge.
  fields: { marginHorizontal: -16 },
  field: { borderBottomWidth: StyleSheet.hairlineWidth, borderColor: color.line },
})

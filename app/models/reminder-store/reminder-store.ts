import { types } from "mobx-state-tree"
import type { RecordOf } from "../../database/engine/types"
import { plannedStore } from "../store-model"

export const ReminderModel = plannedStore("Reminder", "getClientReminders", "getTodayReminderNumber").props({
  selectedReminders: types.frozen<readonly RecordOf<"Reminder">[]>([]),
})

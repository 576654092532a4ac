import { types } from "mobx-state-tree"
import type { RecordOf } from "../../database/engine/types"
import { plannedStore } from "../store-model"

export const TagModel = plannedStore("Tag", "getSelectedTags").props({
  selectedTags: types.frozen<readonly RecordOf<"Tag">[]>([]),
})

import { plannedStore } from "../store-model"

export const NoteModel = plannedStore("Note")

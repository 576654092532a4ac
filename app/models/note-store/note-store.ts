/*
 * Holds the text of a visit's note while it is written, and turns it into a queued activity. The
 * text is tied to the visit as soon as the store exists, so a restart can take it up. Posting
 * moves the status from pending to done or error.
 */
import { types } from "mobx-state-tree"
import { keepOpenWork } from "../../helpers/open-work"
import { keptWithVisit } from "../extensions/kept-with-visit"
import { setters } from "../extensions/setters"
import { storeModel } from "../store-model"
import type { activityEnvelope } from "../visit-store/activity-envelope"
import { recordActivity } from "../visit-store/record-activity"

/** The note that is being written in a visit. */
export const NoteModel = storeModel("Note")
  .props({ errorMessage: types.maybeNull(types.string), noteLength: 0, message: "" })
  .actions((self) =>
    setters(self, { updateError: "errorMessage", updateNote: "message", updateNoteLength: "noteLength" }),
  )
  .actions((self) => ({
    afterCreate: () =>
      keptWithVisit(self, "note", {
        // An empty text counts as no draft; in the other direction, a missing draft becomes an
        // empty text.
        read: () => self.message || undefined,
        takeUp: (note = "") => self.updateNote(note),
        isTyped: true,
      }),
    /** Answers undefined once the note is in the queue, or the error if it can't be stored. Then its text stays. */
    async postNewNote(body: Awaited<ReturnType<typeof activityEnvelope>> & { content: string }) {
      self.setStatus("pending")
      try {
        await recordActivity(self.rootStore, {
          type: "note",
          path: "activity-note",
          body,
          // Drops the kept draft as part of recording, so that a queued note doesn't come back as
          // unsent text.
          alongside: (db) => keepOpenWork(db, { note: undefined }),
        })
        self.updateNoteLength(0)
        self.setStatus("done")
        return undefined
      } catch (cause) {
        const error = cause instanceof Error ? cause : new Error(String(cause))
        self.setStatus("error")
        self.updateError(error.message)
        return error
      }
    },
  }))

import { reaction } from "mobx"
import { addDisposer, type IStateTreeNode } from "mobx-state-tree"
import { written } from "../../database/records"
import { keepOpenWork, type OpenWork, openWork } from "../../helpers/open-work"
import { reporting } from "../../utils/failures"
import type { RootStore } from "../root-store/root-store"

/**
 * Keeps with the running visit what is being entered in it, so that it outlasts the end of the application, which comes at
 * any moment and with each change of the language. To be called when a store is created.
 */
export const keptWithVisit = <Kind extends keyof OpenWork>(
  self: IStateTreeNode & { readonly rootStore: RootStore },
  kind: Kind,
  { read, takeUp }: { read: () => OpenWork[Kind]; takeUp: (work: OpenWork[Kind]) => void },
) => {
  const keep = (work: OpenWork[Kind]) =>
    void reporting("keeping what is being entered", () => written((db) => keepOpenWork(db, { [kind]: work })))
  let owner: string | undefined
  addDisposer(
    self,
    reaction(
      () => self.rootStore.visitStore.currentVisitData.visitId,
      (visitId) => {
        if (!visitId || visitId === owner) return
        owner = visitId
        // Also when it is nothing: a photo can arrive after the end of its visit, and would go out with this one.
        takeUp(openWork()[kind])
      },
      { fireImmediately: true },
    ),
  )
  // A text is stored when the typing pauses, not with each key.
  addDisposer(self, reaction(read, keep, { delay: kind === "note" ? 300 : undefined }))
}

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
  { read, takeUp }: { read: () => OpenWork[Kind]; takeUp: (work: NonNullable<OpenWork[Kind]>) => void },
) => {
  const keep = (work: OpenWork[Kind]) =>
    void reporting("keeping what is being entered", () => written((db) => keepOpenWork(db, { [kind]: work })))
  addDisposer(
    self,
    reaction(
      () => self.rootStore.visitStore.currentVisitData.visitId,
      (visitId) => {
        const before = visitId && openWork()[kind]
        if (before && !read()) takeUp(before)
      },
      { fireImmediately: true },
    ),
  )
  // A text is stored when the typing pauses, not with each key.
  addDisposer(self, reaction(read, keep, { delay: kind === "note" ? 300 : undefined }))
}

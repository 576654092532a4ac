import { reaction } from "mobx"
import { addDisposer, type IStateTreeNode } from "mobx-state-tree"
import { written } from "../../database/records"
import { keepOpenWork, type OpenWork, openWork } from "../../helpers/open-work"
import { reporting } from "../../utils/failures"
import type { RootStore } from "../root-store/root-store"

type Kept<Work> = {
  read: () => Work
  takeUp: (work: Work) => unknown
  /** A text is stored when the typing pauses, not with each key. */
  isTyped?: boolean
}

/**
 * Keeps with the running visit what is being entered in it, so that it outlasts the end of the application, which comes at
 * any moment and with each change of the language. To be called when a store is created.
 */
export const keptWithVisit = <Kind extends keyof OpenWork>(
  self: IStateTreeNode & { readonly rootStore: RootStore },
  kind: Kind,
  { read, takeUp, isTyped }: Kept<OpenWork[Kind]>,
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
        const work = openWork()[kind]
        takeUp(work)
        // What `takeUp` has left was begun before the visit, and goes on in it.
        if (work === undefined && read() !== undefined) keep(read())
      },
      { fireImmediately: true },
    ),
  )
  addDisposer(self, reaction(read, keep, { delay: isTyped ? 300 : undefined }))
}

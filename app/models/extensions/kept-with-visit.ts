import { reaction } from "mobx"
import { addDisposer, type IStateTreeNode } from "mobx-state-tree"
import { written } from "../../database/records"
import { keepOpenWork, type OpenWork, openWork } from "../../helpers/open-work"
import { reporting } from "../../utils/failures"
import type { RootStore } from "../root-store/root-store"

type Kept<Work> = {
  read: () => Work
  takeUp: (work: Work) => unknown
  /** For typed text: stores it when the typing pauses, not with each key. */
  isTyped?: boolean
}

/**
 * Stores with the running visit what the representative is entering, so that it survives the end of the application.
 * The phone can end it at any moment, and a change of the language restarts it. Call it when the store is created.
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
        // Also when nothing is stored: a photo that arrived after the last visit ended would be sent with this one.
        const work = openWork()[kind]
        takeUp(work)
        // What is still there after `takeUp` was begun before the visit, and belongs to it now.
        if (work === undefined && read() !== undefined) keep(read())
      },
      { fireImmediately: true },
    ),
  )
  addDisposer(self, reaction(read, keep, { delay: isTyped ? 300 : undefined }))
}

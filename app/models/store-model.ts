import { types } from "mobx-state-tree"
import { withEnvironment } from "./extensions/with-environment"

const status = types.enumeration("Status", ["idle", "pending", "done", "error"])
export type Status = typeof status.Type

/** The base of the child stores; `.props()`, `.views()` and `.actions()` add their own. */
export const storeModel = (name: string) =>
  types
    .model(name, { status: types.optional(status, "idle") })
    .extend(withEnvironment)
    .views((self) => ({
      get isLoading() {
        return self.status === "pending"
      },
      get hasError() {
        return self.status === "error"
      },
      get isDone() {
        return self.status === "done"
      },
    }))
    .actions((self) => ({
      setStatus(value: Status) {
        self.status = value
      },
    }))
    .actions((self) => ({
      /** Runs work in the background: only its failure changes the status. */
      async markingFailure<Result>(work: () => Promise<Result>): Promise<Result> {
        try {
          return await work()
        } catch (error) {
          self.setStatus("error")
          throw error
        }
      },
    }))
    .actions((self) => ({
      /** Runs the work, and the status follows it. */
      async following<Result>(work: () => Promise<Result>): Promise<Result> {
        self.setStatus("pending")
        const result = await self.markingFailure(work)
        self.setStatus("done")
        return result
      },
    }))

/** Opens a screen. A store calls it once the screen's data are there. */
export type Open = () => void

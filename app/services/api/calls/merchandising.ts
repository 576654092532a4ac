import { ItemStatusTypeModel } from "../models/field-service"
import {
  type Connection,
  call,
  list,
  ok,
  type Progress,
  rethrowPlain,
  rethrowWrapped,
  returnError,
  returnKind,
  throwMessage,
} from "../runner"

/** Sends an activity of the visit. The queue keeps one that fails, so callers needn't read the answer. */
const sendActivity = (method: "post" | "patch", path: string) =>
  call({ request: (activity: object) => ({ method, path, body: activity }) })

/** What a representative records about the shelves of a client. */
export const merchandisingCalls = {
  submitAvilableMslProducts: sendActivity("post", "/activity-availability"),
  submitShlefShare: sendActivity("patch", "/activity-shelfshare"),
  submitCheckoutDisplay: sendActivity("patch", "/activity-checkout-display"),
  submitSecondaryDisplay: sendActivity("patch", "/activity-secondary-display"),

  submitItemsStatus: call({
    request: (activity: object) => ({
      method: "post",
      path: "/activity-item-status",
      body: activity,
      timeout: 10_000,
    }),
    answer: (body: object) => body,
    onProblem: returnKind,
    onError: rethrowWrapped,
  }),

  /** The pictures that show how the shelf should look. */
  getPlanoGramModel: (api: Connection, listId: string) =>
    call({
      request: () => ({ path: `/availability-msl/${listId}`, timeout: 1_200_000 }),
      answer: (list: { model_planogram_imgs?: string[] | null }) => [...(list.model_planogram_imgs ?? [])],
      onProblem: throwMessage(`error in get planogram model for ${listId}`),
      onError: rethrowPlain,
    })(api),

  submitPlanoGram: call({
    request: (activity: object) => ({
      method: "post",
      path: "/activity-planogram",
      body: activity,
    }),
    onError: returnError,
  }),

  fetchItemStatusTypes: list({
    request: (progress?: Progress) => ({
      path: "/item-status-type",
      query: { page: 1, per_page: 50, disabled: false },
      timeout: 120_000,
      progress,
    }),
    item: (type: object) => ItemStatusTypeModel.from(type),
    answer: (itemStatusTypes) => ok({ itemStatusTypes }),
    onProblem: throwMessage("Error in response fetchItemStatusTypes"),
    onError: rethrowWrapped,
  }),
}

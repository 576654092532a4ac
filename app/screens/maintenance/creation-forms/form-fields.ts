import { observable, runInAction } from "mobx"
import type { Answers, BasicField } from "../../../components/fields"
import { type TxKey, translate } from "../../../i18n"
import type { RootStore } from "../../../models"
import { type Choice, type Choices, choiceOf, clientChoices } from "../choice-list"

export type FormField = BasicField & {
  /** The key of the answer in the body. */
  readonly key: string
  readonly placeholder?: string
  readonly hasFocus?: boolean
  readonly picker?: {
    /** The id of the picker's sheet. */
    readonly sheet: string
    readonly takesSeveral: boolean
    /** The field that has to be answered first, since the choices depend on its answer. */
    readonly needs?: FormField
    /** Finds the choices when the picker opens. `answer` is the one to `needs`. */
    readonly choices: (answer: unknown) => Promise<Choices>
    /** Finds one choice by its value. */
    readonly find: (value: string) => Promise<Choice | undefined>
  }
}

/** The answers that are cleared when the client or the assets change, since they depend on them. */
const dependent: Readonly<Record<string, readonly [key: string, empty: unknown]>> = {
  client: ["client_location", ""],
  assets: ["asset_units", []],
}

export type Values = { readonly [key: string]: unknown }

/** The answers of a form, stored by the keys of its body. */
export const formAnswers = (start: Values) => {
  const values = observable.map<string, unknown>(Object.entries(start), { deep: false })
  const answers: Answers<FormField> = {
    valueOf: ({ key }) => values.get(key),
    write: ({ key }, answer) =>
      runInAction(() => {
        values.set(key, answer)
        if (dependent[key]) values.set(...dependent[key])
      }),
  }
  return {
    answers,
    valueOf: (key: string) => values.get(key),
    body: (): Values => Object.fromEntries(values),
  }
}

/** The pickers of all forms. */
export const pickersOf = (stores: RootStore, sheet: string) => {
  const { adminRepsStore, serviceStore } = stores
  const { findOffers } = serviceStore
  type Picker = NonNullable<FormField["picker"]>
  const picker =
    (takesSeveral: boolean) =>
    (
      key: string,
      label: TxKey,
      search: TxKey,
      offers: Pick<Picker, "choices" | "find">,
      needs?: FormField,
    ): FormField => ({
      key,
      type: "picker",
      name: translate(label),
      placeholder: translate(search),
      picker: { ...offers, sheet, takesSeveral, needs },
    })
  const one = picker(false)
  const several = picker(true)

  type Question = Parameters<typeof findOffers>
  const offered = (kind: Question[0], queryOf: (answer: unknown) => Question[1] = () => "") => ({
    choices: async (answer: unknown) => (await findOffers(kind, queryOf(answer))).map(choiceOf),
    find: async (value: string) => (await findOffers(kind, ["_id = $0", value])).map(choiceOf)[0],
  })
  const clients = clientChoices(stores)

  const client = one("client", "locationsTab.client", "workOrders.searchClient", {
    choices: async () => clients,
    find: clients.find,
  })
  const assets = several("assets", "assets.assets", "workOrders.searchAssets", offered("assets"))
  const findReps = async () => {
    await adminRepsStore.getReps("disabled != true")
    return adminRepsStore.reps.map(choiceOf)
  }
  return {
    client,
    location: one(
      "client_location",
      "workOrders.clientLocation",
      "workOrders.searchClientLocations",
      offered("client_location", (chosen) => ["client._id = $0", `${chosen}`]),
      client,
    ),
    assets,
    units: several(
      "asset_units",
      "assets.assetUnits",
      "workOrders.searchAssetUnits",
      offered("asset_units", (chosen) => ["asset._id IN $0", chosen as string[]]),
      assets,
    ),
    categories: several(
      "workorder_categories",
      "workOrders.workorderCategories",
      "workOrders.searchWorkorderCategories",
      offered("workorder_categories"),
    ),
    representatives: several("assigned_to", "workOrders.rep", "workOrders.searchRepresentatives", {
      choices: findReps,
      find: async (id) => (await findReps()).find(({ value }) => value === id),
    }),
    assetTypes: several(
      "asset_types",
      "assets.assetTypes",
      "assets.searchAssetTypes",
      offered("asset_types"),
    ),
    /** Only the assets in the list of assets, so that its search applies here, too. */
    asset: one(
      "asset",
      "assets.assets",
      "workOrders.searchAssets",
      offered("assets", () => {
        const listed = serviceStore.assets.map(({ _id }) => _id)
        return listed.length > 0 ? ["_id IN $0", listed] : ""
      }),
    ),
  }
}

export const textField = (
  key: string,
  label: TxKey,
  placeholder: TxKey,
  more?: Partial<FormField>,
): FormField => ({
  key,
  type: "text",
  name: translate(label),
  placeholder: translate(placeholder),
  ...more,
})

/** The field for the name, with which each form begins. */
export const nameField = (label: TxKey, placeholder: TxKey) =>
  textField("name", label, placeholder, { required: true, hasFocus: true })
export const descriptionField = () =>
  textField("description", "workRequests.description", "workRequests.writeHere", { type: "longText" })
export const mediaField: FormField = { key: "media", type: "media", name: "" }
export const priorityField = (label: TxKey): FormField => ({
  key: "priority_human",
  type: "priority",
  name: translate(label),
})

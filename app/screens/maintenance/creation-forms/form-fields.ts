import { observable, runInAction } from "mobx"
import type { Answers, BasicField } from "../../../components/fields"
import { type TxKey, translate } from "../../../i18n"
import type { RootStore } from "../../../models"
import { type Choices, choiceOf, clientChoices, type Named } from "../choice-list"

export type FormField = BasicField & {
  /** The key under which the body carries the answer. */
  readonly key: string
  readonly placeholder?: string
  readonly hasFocus?: boolean
  readonly picker?: {
    /** The id of the picker's sheet. */
    readonly sheet: string
    readonly takesSeveral: boolean
    /** The field that has to be answered before this one: its choices depend on that answer. */
    readonly needs?: FormField
    /** Finds the choices when the picker opens, by the answer to `needs`. */
    readonly choices: (answer: unknown) => Promise<Choices>
  }
}

/** What belongs to a client or to an asset goes with it. */
const dependent: Readonly<Record<string, readonly [key: string, empty: unknown]>> = {
  client: ["client_location", ""],
  assets: ["asset_units", []],
}

export type Values = { readonly [key: string]: unknown }

/** The answers of a form by the keys of its body. */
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

type Offered = readonly Named[] | ReturnType<typeof clientChoices>

/** The pickers of all forms. */
export const pickersOf = (stores: RootStore, sheet: string) => {
  const { adminRepsStore, serviceStore } = stores
  const { findOffers } = serviceStore
  const picker =
    (takesSeveral: boolean) =>
    (
      key: string,
      label: TxKey,
      search: TxKey,
      offers: (answer: unknown) => Offered | Promise<Offered>,
      needs?: FormField,
    ): FormField => ({
      key,
      type: "picker",
      name: translate(label),
      placeholder: translate(search),
      picker: {
        ...{ sheet, takesSeveral, needs },
        async choices(answer) {
          const offered = await offers(answer)
          return "findPage" in offered ? offered : offered.map(choiceOf)
        },
      },
    })
  const one = picker(false)
  const several = picker(true)

  const client = one("client", "locationsTab.client", "workOrders.searchClient", () => clientChoices(stores))
  const assets = several("assets", "assets.assets", "workOrders.searchAssets", () => findOffers("assets"))
  return {
    client,
    location: one(
      "client_location",
      "workOrders.clientLocation",
      "workOrders.searchClientLocations",
      (chosen) => findOffers("client_location", ["client._id = $0", `${chosen}`]),
      client,
    ),
    assets,
    units: several(
      "asset_units",
      "assets.assetUnits",
      "workOrders.searchAssetUnits",
      (chosen) => findOffers("asset_units", ["asset._id IN $0", chosen as string[]]),
      assets,
    ),
    categories: several(
      "workorder_categories",
      "workOrders.workorderCategories",
      "workOrders.searchWorkorderCategories",
      () => findOffers("workorder_categories"),
    ),
    representatives: several(
      "assigned_to",
      "workOrders.rep",
      "workOrders.searchRepresentatives",
      async () => {
        await adminRepsStore.getReps("disabled != true")
        return adminRepsStore.reps
      },
    ),
    assetTypes: several("asset_types", "assets.assetTypes", "assets.searchAssetTypes", () =>
      findOffers("asset_types"),
    ),
    /** Those that the list of assets shows: what one has searched for there is found here at once. */
    asset: one("asset", "assets.assets", "workOrders.searchAssets", () =>
      serviceStore.assets.length > 0 ? serviceStore.assets : findOffers("assets"),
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

/** The field for the name of the new record, with which each form begins. */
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

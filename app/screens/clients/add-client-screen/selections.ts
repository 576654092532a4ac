import type { RootStore } from "../../../models"
import { renderName } from "../../../utils"
import type { Entry } from "./fields"

type Client = RootStore["clientStore"]["client"]

/**
 * The list with only the client's own entries selected: `is_selected` of a stored record is a filter of the
 * search. Entries that the list no longer contains are added, so that they can be removed.
 */
const withOwn = <Item extends { _id?: string }>(list: readonly Item[], own: readonly Item[]) => {
  const known = new Set(list.map(({ _id }) => _id))
  return [
    ...own.filter(({ _id }) => !known.has(_id)),
    ...list.map((item) => ({ ...item, is_selected: false, ...own.find(({ _id }) => _id === item._id) })),
  ]
}

/** The same for a list with one choice, so that closing the list without a change keeps the present one. */
const withChosen = <Item extends { _id?: string }>(list: readonly Item[], chosen: object) =>
  "_id" in chosen && chosen._id
    ? withOwn(list, [{ ...chosen, is_selected: true } as unknown as Item])
    : [...list]

type Selection<Option = { _id: string }> = {
  /** The heading of the sheet, as part of a key. */
  title: "client" | "area" | "channel" | "speciality" | "chain"
  isMultiSelect?: boolean
  hasPages?: boolean
  getOptions: () => Option[] | Promise<Option[]>
  onSubmit: (chosen: Option[]) => void
  /** The text of the field: the chosen options. */
  textOf: (client: Client) => string
}
/** The sheet returns the same objects that it was given, so their type can be widened here. */
const selection = <Option extends { _id?: string }>(given: Selection<Option>) => given as unknown as Selection

const tagNames = (tags: Client["clientTags"]) => tags.map(({ tag }) => tag).join(",")

/** The fields whose values are chosen from the back office's lists. */
export const selectionsOf = ({
  clientStore,
  representativeStore,
  tagStore,
}: RootStore): Partial<Record<Entry["key"], Selection>> => ({
  clientTags: selection({
    title: "client",
    isMultiSelect: true,
    getOptions: () => withOwn(tagStore.clientTags, clientStore.client.clientTags),
    onSubmit: (chosen) => clientStore.updateClientDataByKey("clientTags", chosen),
    textOf: ({ clientTags }) => tagNames(clientTags),
  }),
  areaTags: selection({
    title: "area",
    isMultiSelect: true,
    getOptions: () => withOwn(tagStore.areaTags, clientStore.client.areaTags),
    onSubmit: (chosen) => clientStore.updateClientDataByKey("areaTags", chosen),
    textOf: ({ areaTags }) => tagNames(areaTags),
  }),
  selectedChannel: selection({
    title: "channel",
    getOptions: async () => {
      const channels = await clientStore.getClientChannels()
      const { selectedChannel } = clientStore.client
      return withChosen(channels, selectedChannel).map((channel) => ({
        ...channel,
        local_name: channel.localName,
      }))
    },
    onSubmit: ([channel]) => clientStore.updateClientDataByKey("selectedChannel", channel ?? []),
    textOf: ({ selectedChannel: channel }) =>
      "name" in channel ? renderName(channel.name ?? "", channel.localName) : "",
  }),
  speciality: selection({
    title: "speciality",
    isMultiSelect: true,
    getOptions: async () => withOwn(await clientStore.getClientSpecialities(), clientStore.client.speciality),
    onSubmit: (chosen) => clientStore.updateClientDataByKey("speciality", chosen),
    textOf: ({ speciality }) =>
      speciality.map(({ name = "", local_name }) => renderName(name, local_name)).join(","),
  }),
  chain: selection({
    title: "chain",
    hasPages: true,
    getOptions: async () =>
      withChosen(await clientStore.getClientChains(representativeStore.repData.id), clientStore.client.chain),
    onSubmit: ([chain]) =>
      clientStore.updateClientDataByKey("chain", chain && { _id: chain._id, name: chain.name ?? "" }),
    textOf: ({ chain }) => chain.name,
  }),
})

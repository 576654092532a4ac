import { types } from "mobx-state-tree"
import type { RecordOf } from "../../database/engine/types"
import { database, written } from "../../database/records"
import { ClientHelper } from "../../helpers/client-helper"
import { TagsHelper } from "../../helpers/tags-helper"
import { pull } from "../../services/pulls/pull"
import { latestQuestion } from "../../utils/latest-question"
import { sought } from "../../utils/text"
import { setters } from "../extensions/setters"
import { storeModel } from "../store-model"

type Tag = RecordOf<"Tag">
type Speciality = RecordOf<"Speciality">

const [tags, specialities] = [types.frozen<readonly Tag[]>([]), types.frozen<readonly Speciality[]>([])]

const flipped = <Item extends Tag | Speciality>(items: readonly Item[], id: string) =>
  items.map((item) => (item._id === id ? { ...item, is_selected: !item.is_selected } : item))

/** Tags and specialities: what the picker offers, and what the representative has selected. */
export const TagModel = storeModel("Tag")
  .props({
    /** Tags of clients and areas filter the clients, tags of photos label photos. */
    selectedTags: tags,
    selectedSpecialities: specialities,
    photoTags: tags,
    areaTags: tags,
    clientTags: tags,
    clientSpecialities: specialities,
  })
  .views((self) => ({
    /** The selected tags that filter clients. */
    get clientFilters() {
      return self.selectedTags.filter(({ type }) => type !== "photo")
    },
  }))
  .actions((self) => ({
    ...setters(self, {
      updatePhotoTags: "photoTags",
      updateAreaTags: "areaTags",
      updateClientTags: "clientTags",
      updateSelectedTags: "selectedTags",
      updateSelectedSpecialities: "selectedSpecialities",
      updateClientSpecialities: "clientSpecialities",
    }),
    updateTagsByKey(type: string, found: readonly Tag[]) {
      if (type === "photo") self.photoTags = found
      if (type === "area") self.areaTags = found
      if (type === "client") self.clientTags = found
    },
    /** Only in the list of the picker: `updateTagById` and `updateSpecialityById` change what is stored. */
    updateTargetTagByIndex(type: string, id: string) {
      if (type === "photo") self.photoTags = flipped(self.photoTags, id)
      if (type === "area") self.areaTags = flipped(self.areaTags, id)
      if (type === "client") self.clientTags = flipped(self.clientTags, id)
      if (type === "speciality") self.clientSpecialities = flipped(self.clientSpecialities, id)
    },
  }))
  .actions((self) => {
    const stored = new TagsHelper()
    const clients = new ClientHelper()

    /** A question for each list of the picker, so that one never drops another's answer. */
    const questions = new Map<string, ReturnType<typeof latestQuestion>>()
    const offer = <Item>(type: string, question: Promise<Item[]>, show: (found: Item[]) => void) => {
      const asked = questions.get(type) ?? latestQuestion()
      questions.set(type, asked)
      return asked.ask(question, show)
    }
    const offerTags = (type: string, question: Promise<Tag[]>) =>
      offer(type, question, (found) => self.updateTagsByKey(type, found))

    const getSelectedTags = () =>
      self.following(async () => self.updateSelectedTags(await stored.getSelectedTags()))
    const getSelectedSpecialities = () =>
      self.following(async () => self.updateSelectedSpecialities(await clients.getSelectedSpecialities()))

    const getAndSaveChangedTags = () =>
      pull(self.environment.api, {
        mark: "tags_last_updated",
        fetch: (api, since) => api.getTags(undefined, { from_updatedAt: since }),
        store: ({ tags }) => stored.updateTags(tags),
      })

    return {
      getSelectedTags,
      getSelectedSpecialities,
      getTagsByKey: (type: string) => offerTags(type, stored.getTags(type)),
      searchForTags: (text: string, type: string) =>
        self.following(() => offerTags(type, stored.filterTags(text, type))),
      searchForClientsTags: (text: string, type: string) =>
        self.following(() => offerTags(type, stored.filterClientsTags(text, type))),
      searchForClientsSpecialities: (text: string) =>
        self.following(() =>
          offer("speciality", clients.filterSpecialities(text), self.updateClientSpecialities),
        ),

      /** The clients who match the text and everything that is selected: all, or some pages of them. */
      async findClients(
        text: string,
        all: boolean,
        page?: number,
        { firstPage = page, fields }: { firstPage?: number; fields?: readonly string[] } = {},
      ) {
        const { clientFilters, selectedSpecialities } = self
        const find = (wanted: string) =>
          clients.searchClients(wanted, clientFilters, selectedSpecialities, all, page, firstPage, fields)
        // Codes and phone numbers are found whatever the keyboard's digits are; names can have Arabic digits, too. Some
        // names were typed with another apostrophe.
        const plain = sought(text).replaceAll("'", "?")
        const found = await find(plain)
        return found.clients.length > 0 || plain === text ? found : find(text)
      },

      /** A client in the form that lists show. */
      findClient: (clientId: string) => clients.getClientRow(clientId),

      updateTagById: (id: string) => self.following(() => stored.updateTag(id)),
      updateSpecialityById: (id: string) => self.following(() => clients.updateSpeciality(id)),
      resetTagsByType: (type: string) =>
        self.following(async () => {
          await stored.resetTagsByType(type)
          await getSelectedTags()
        }),
      resetSpecialities: () =>
        self.following(async () => {
          await clients.resetSpecialities()
          await getSelectedSpecialities()
        }),

      /**
       * Drops selected tags and specialities that the company has disabled, so that they no longer filter clients. What
       * is only ticked in the picker stays as it is.
       */
      async dropRetired() {
        const left = <Item extends Tag | Speciality>(
          schemaName: "Tag" | "Speciality",
          items: readonly Item[],
        ): readonly Item[] => {
          const inUse = items.filter(({ _id }) => database().get(schemaName, _id)?.disabled !== true)
          // A new array would count as another filter, and scroll the list of clients back to its beginning.
          return inUse.length === items.length ? items : inUse
        }
        self.updateSelectedTags(left("Tag", self.selectedTags))
        self.updateSelectedSpecialities(left("Speciality", self.selectedSpecialities))
      },

      /** Takes back ticks that weren't confirmed. They are stored, and would filter the clients after a later start. */
      dropTicks: () =>
        written((db) => {
          const selected = { Tag: self.selectedTags, Speciality: self.selectedSpecialities } as const
          for (const schemaName of ["Tag", "Speciality"] as const) {
            const ids = selected[schemaName].map(({ _id }) => _id)
            db.updateAll(schemaName, { is_selected: false }, "is_selected == true AND NOT _id IN $0", ids)
            db.updateAll(schemaName, { is_selected: true }, "is_selected != true AND _id IN $0", ids)
          }
        }),

      /** Empties the lists of the picker. What is selected stays. */
      resetSelectedTags() {
        for (const asked of questions.values()) asked.forget()
        self.areaTags = []
        self.clientTags = []
        self.photoTags = []
        self.clientSpecialities = []
      },

      getAndSaveChangedTags,

      /** Fetches what changed. When that fails, the lists of the picker stay. */
      async onPullToRefreshTags() {
        await getAndSaveChangedTags()
        for (const type of ["area", "client"]) await offerTags(type, stored.getTags(type))
      },
    }
  })

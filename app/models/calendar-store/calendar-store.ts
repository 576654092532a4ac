import dayjs from "dayjs"
import { types } from "mobx-state-tree"
import { ClientHelper } from "../../helpers/client-helper"
import type { ClientRow } from "../../helpers/client-queries"
import { type CalendarDay, PlansHelper } from "../../helpers/plans-helper"
import { translate } from "../../i18n"
import type { JourneyPlan } from "../../services/api/calls/timeline"
import { getFormattedDate } from "../../utils/dates"
import { generateSyncId } from "../../utils/ids"
import { showToast } from "../../utils/toast"
import { setters } from "../extensions/setters"
import { storeModel } from "../store-model"

/** A client whom the picker offers. */
type Offered = ClientRow & { readonly isSelected?: boolean }

/** What put clients on the calendar. What isn't named here goes back as it came. */
type CalendarEntry = {
  readonly _id: string
  readonly clients: readonly { readonly client: { readonly _id: string; readonly name: string } }[]
  readonly editor?: { readonly _id: string }
  readonly routes?: readonly unknown[]
}

const dayFormat = "YYYY-MM-DD"
const week = ["Sun", "Mon", "Tue", "Wed", "Thu", "Fri", "Sat"]

const isSame = (one: Offered) => (other: Offered) => one.client_id === other.client_id

/** The journey plan of the coming days. It lives in the back office: nothing here works without network. */
export const CalendarStoreModel = storeModel("CalendarStore")
  .props({
    /** The day that is shown, and to which clients are added. */
    selectedCalendarDay: types.optional(types.string, () => getFormattedDate(null, dayFormat)),
    /** Its plan. */
    plansList: types.frozen<CalendarDay>({}),
    /** The entry whose clients can be taken off the calendar, under `data`. */
    clientCalendar: types.frozen<{ readonly data?: CalendarEntry }>({}),
    allClients: types.frozen<readonly Offered[]>([]),
    /** In the order in which they were picked. */
    selectedClients: types.frozen<readonly Offered[]>([]),
    totalPages: 0,
  })
  .volatile(() => ({
    /** The last answer holds all days. */
    plan: {} as JourneyPlan,
    /** How many pages of the search are shown. */
    pages: 0,
  }))
  .views((self) => ({
    /** In milliseconds, as text. */
    get selectedDate() {
      return getFormattedDate(dayjs(self.selectedCalendarDay).valueOf(), "x")
    },
    get selectedMonth() {
      return getFormattedDate(dayjs(self.selectedCalendarDay).valueOf(), "MMMM")
    },
    /** The page to ask for at the end of the list. */
    get nextPage() {
      return self.pages + 1
    },
  }))
  .actions((self) => ({
    ...setters(self, {
      updateAllClients: "allClients",
      updateSelectedClients: "selectedClients",
      updateClientCalendar: "clientCalendar",
    }),
    showDay() {
      const day = self.plan.build?.find((planned) => planned.day === self.selectedCalendarDay)
      self.plansList = day ? new PlansHelper()._formatGetPlanBuild(day.list) : {}
    },
    showFound(found: readonly ClientRow[], totalPages: number, page: number) {
      // Who is picked stays picked, whatever is searched.
      const isSelected = (client: ClientRow) => self.selectedClients.some(isSame(client))
      const offered = found.map((client) => ({ ...client, isSelected: isSelected(client) }))
      self.allClients = page > 1 ? [...self.allClients, ...offered] : offered
      self.totalPages = totalPages
      self.pages = page
    },
  }))
  .actions((self) => ({
    /** Shows another day of the plan that is there already. */
    updateSelectedCalendarDay(day: string) {
      self.selectedCalendarDay = day
      self.showDay()
    },
    updatePlan(plan: JourneyPlan) {
      self.plan = plan
      self.showDay()
    },
    toggleClient(clientId: string) {
      const client = self.allClients.find(({ client_id }) => client_id === clientId)
      if (!client) return
      const toggled = { ...client, isSelected: !client.isSelected }
      self.allClients = self.allClients.map((offered) => (offered === client ? toggled : offered))
      self.selectedClients = client.isSelected
        ? self.selectedClients.filter((picked) => !isSame(client)(picked))
        : [...self.selectedClients, toggled]
    },
  }))
  .actions((self) => {
    const clients = new ClientHelper()
    let latestPlan: Promise<JourneyPlan> | undefined
    let latestSearch: ReturnType<typeof find> | undefined

    const find = (text: string, all: boolean, page?: number) => {
      const { selectedTags, selectedSpecialities } = self.rootStore.tagStore
      return clients.searchClients(text, selectedTags, selectedSpecialities, all, page)
    }

    const following = async (work: () => Promise<unknown>): Promise<void> => {
      self.setStatus("pending")
      try {
        await work()
        self.setStatus("done")
      } catch (error) {
        self.setStatus("error")
        throw error
      }
    }
    /** A change of the calendar: the person sees at once what became of it. */
    const telling = async (success: string, work: () => Promise<unknown>): Promise<void> => {
      try {
        await following(work)
        showToast(success, null, 1000, "success")
      } catch (error) {
        showToast(error instanceof Error ? error.message : String(error), null, 500, "warning")
        throw error
      }
    }

    return {
      /** Shows the day ("YYYY-MM-DD") as the back office has planned it now. */
      async getNewJourneyToCalendar(day: string): Promise<void> {
        self.updateSelectedCalendarDay(day)
        await following(async () => {
          const question = self.environment.api.getNewJourneyToCalendar(
            self.rootStore.representativeStore.repData.assigned_plan,
          )
          latestPlan = question
          const isLatest = () => latestPlan === question
          try {
            const plan = await question
            if (isLatest()) self.updatePlan(plan)
          } catch (error) {
            if (!isLatest()) return
            self.updatePlan({})
            throw error
          }
        })
      },

      getCalendarById: (calendarId: string) =>
        following(async () => {
          self.updateClientCalendar({})
          const { data } = await self.environment.api.getCalendarById(calendarId)
          self.updateClientCalendar({ data: data as CalendarEntry })
        }),

      /** Takes the clients off the calendar, by their `_id`. */
      updateCalendarRoute: (clientIds: readonly string[]) =>
        telling(translate("common.done"), async () => {
          const entry = self.clientCalendar.data
          if (!entry) throw new Error(translate("common.error"))
          const left = entry.clients.filter(({ client }) => !clientIds.includes(client._id))
          // An entry without clients would be no entry: it is switched off as it is.
          const change = left.length
            ? { clients: left.map(({ client }) => ({ client: client._id })) }
            : { disabled: true }
          await self.environment.api.updateCalendar(entry._id, { ...entry, ...change })
        }),

      /** Puts the picked clients on the shown day. */
      async submitCalendarSelectedClients(): Promise<void> {
        const picked = self.selectedClients.map(({ client_id }) => ({ client: client_id }))
        if (picked.length === 0)
          return showToast(translate("calendar.noSelectedClients"), null, 500, "warning")
        const day = self.selectedCalendarDay
        await telling(translate("common.addClientsuccess"), () =>
          self.environment.api.submitCalendarSelectedClients({
            type: "weekly",
            occurrences: 1,
            startsAt: day,
            endsAt: dayjs(day).add(1, "day").format(dayFormat),
            clients: picked,
            sync_id: generateSyncId(),
            details: { days: week, every: 1 },
          }),
        )
        self.rootStore.tagStore.resetSelectedTags()
        self.updateSelectedClients([])
      },

      /** A later page joins the list. */
      async searchClients(text: string, page = 1): Promise<void> {
        // The end of a list can report itself again and again.
        if (page > 1 && (latestSearch || page < self.nextPage)) return
        const question = find(text, false, page)
        latestSearch = question
        try {
          const found = await question
          if (latestSearch === question) self.showFound(found.clients, found.totalPages, page)
        } catch {
          // The list stays as it was.
        } finally {
          if (latestSearch === question) latestSearch = undefined
        }
      },

      async getAllClients(): Promise<void> {
        const found = await find("", true)
        self.showFound(found.clients, 1, 1)
      },
    }
  })

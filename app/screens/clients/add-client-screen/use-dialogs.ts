import { useIsFocused } from "@react-navigation/native"
import { useEffect, useMemo, useRef, useState } from "react"
import type { SheetHandle } from "../../../components/bottom-sheet"
import type { PickerOption } from "../../../components/picker-action-sheet"
import type { CameraResult } from "../../../components/vision-camera"
import { translate } from "../../../i18n"
import { useStores } from "../../../models"
import { getFormattedDate, showFailure, showToast } from "../../../utils"
import type { CustomEntry, Entry } from "./fields"

type Picker<Option = PickerOption> = {
  /** Also the heading of the sheet, as a key. */
  title: "client" | "area" | "channel" | "speciality" | "chain" | "customList"
  isMultiSelect?: boolean
  getDataSource: () => Option[] | Promise<Option[]>
  _submit: (chosen: Option[]) => void
}
/** The sheet hands back the options that it was given, whatever else they carry. */
const pickerOf = <Option extends { _id?: string }>(picker: Picker<Option>) => picker as unknown as Picker

/** What is open over the form. The picker is a sheet: it closes by itself. */
type Dialog = { camera: CustomEntry } | { date: CustomEntry } | { picture: string }

/**
 * The list with the client's own entries chosen: marks that it brings along are filters of the search. What the client
 * has and the list doesn't know any more can still be seen, and taken away.
 */
const withOwn = <Item extends { _id?: string }>(list: readonly Item[], own: readonly Item[]) => {
  const known = new Set(list.map(({ _id }) => _id))
  return [
    ...own.filter(({ _id }) => !known.has(_id)),
    ...list.map((item) => ({ ...item, is_selected: false, ...own.find(({ _id }) => _id === item._id) })),
  ]
}

/** Everything in which a field is filled that isn't typed. One is open at a time. */
export const useDialogs = () => {
  const { clientStore, representativeStore, tagStore } = useStores()
  const sheet = useRef<SheetHandle>(null)
  const [dialog, setDialog] = useState<Dialog>()
  const [picker, setPicker] = useState<Picker & { options: PickerOption[]; entry: Entry }>()
  /** The field whose list is on its way. */
  const [loadingEntry, setLoadingEntry] = useState<Entry>()
  /** What was asked for last. A list that comes later than something else opens nothing. */
  const wanted = useRef<object>(undefined)

  const actions = useMemo(() => {
    const pickers: Partial<Record<Entry["key"], Picker>> = {
      clientTags: pickerOf({
        title: "client",
        isMultiSelect: true,
        getDataSource: () => withOwn(tagStore.clientTags, clientStore.client.clientTags),
        _submit: (chosen) => clientStore.updateClientDataByKey("clientTags", chosen),
      }),
      areaTags: pickerOf({
        title: "area",
        isMultiSelect: true,
        getDataSource: () => withOwn(tagStore.areaTags, clientStore.client.areaTags),
        _submit: (chosen) => clientStore.updateClientDataByKey("areaTags", chosen),
      }),
      selectedChannel: pickerOf({
        title: "channel",
        getDataSource: async () =>
          (await clientStore.getClientChannels()).map((channel) => ({
            ...channel,
            local_name: channel.localName,
          })),
        _submit: ([channel]) => clientStore.updateClientDataByKey("selectedChannel", channel ?? []),
      }),
      speciality: pickerOf({
        title: "speciality",
        isMultiSelect: true,
        getDataSource: async () =>
          withOwn(await clientStore.getClientSpecialities(), clientStore.client.speciality),
        _submit: (chosen) => clientStore.updateClientDataByKey("speciality", chosen),
      }),
      chain: pickerOf({
        title: "chain",
        getDataSource: () => clientStore.getClientChains(representativeStore.repData.id),
        _submit: ([chain]) =>
          clientStore.updateClientDataByKey("chain", chain && { _id: chain._id, name: chain.name ?? "" }),
      }),
    }
    const customList = ({ sources, place }: CustomEntry): Picker => ({
      title: "customList",
      getDataSource: () =>
        (sources ?? []).map(({ source_id, source_name }) => ({ _id: source_id, name: `${source_name}` })),
      _submit: ([source]) => clientStore.updateCustomFields(place, source?.name ?? null),
    })

    const forget = () => {
      wanted.current = undefined
      setLoadingEntry(undefined)
    }
    const open = (next?: Dialog) => {
      forget()
      setDialog(next)
    }

    return {
      forget,
      close: () => open(),
      openCamera: (camera: CustomEntry) => open({ camera }),
      openDate: (date: CustomEntry) => open({ date }),
      openPicture: (picture: string) => open({ picture }),
      async openPicker(entry: Entry) {
        const asked = "place" in entry ? customList(entry) : pickers[entry.key]
        if (!asked) return
        const question = {}
        wanted.current = question
        const answer = asked.getDataSource()
        setLoadingEntry(answer instanceof Promise ? entry : undefined)
        try {
          const options = await answer
          if (wanted.current !== question) return
          setPicker({ ...asked, options, entry })
          sheet.current?.show()
        } catch (error) {
          if (wanted.current !== question) return
          showFailure(error)
        }
        setLoadingEntry(undefined)
      },

      _submit(asked: Picker, chosen: PickerOption[]) {
        asked._submit(chosen)
        void sheet.current?.hide()
      },
      keepPhoto({ type, place }: CustomEntry, photo: CameraResult) {
        try {
          clientStore.updateCustomFields(place, type === "media" ? photo : photo.uri)
        } catch {
          showToast(translate("netInfo.poorConnection"), null, 2000, "warning")
        }
      },
      keepDate: ({ place }: CustomEntry, date?: Date) =>
        clientStore.updateCustomFields(place, date ? getFormattedDate(date, "YYYY-MM-DD") : ""),
    }
  }, [clientStore, representativeStore, tagStore])

  // Nor does it open over another screen.
  const isFocused = useIsFocused()
  useEffect(() => {
    if (!isFocused) actions.forget()
  }, [isFocused, actions])

  return { ...actions, sheet, dialog, picker, loadingEntry }
}

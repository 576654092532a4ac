/*
 * Shows the ways to choose something: sheets, pickers, dialogs, rows, a switch, segments and tabs.
 * Sheets are opened by calls, through a ref or by an id, while the single-choice dialog and the
 * inline controls follow state that the demo passes down. In both cases the component reports the
 * choice through a callback, and the demo stores it or shows it in a toast. The generated clients
 * feed the pickers and the bottom sheet, and the feedback texts and days are shared by several
 * demos.
 */
import { useRef, useState } from "react"
import { View } from "react-native"
import { ActionSheet } from "../../../components/action-sheet"
import {
  BottomSheet,
  type SheetHandle,
  SheetManager,
  SheetScrollView,
} from "../../../components/bottom-sheet"
import { Button } from "../../../components/button"
import { ClientPlace } from "../../../components/client-place"
import { PickerActionSheet } from "../../../components/picker-action-sheet"
import { Pressable } from "../../../components/pressable"
import { Segments } from "../../../components/segments"
import { SingleListSelect } from "../../../components/single-list-select"
import { SwitchMark } from "../../../components/switch-mark"
import { TabView } from "../../../components/tab-view"
import { Text } from "../../../components/text"
import { TickRow } from "../../../components/tick-row"
import { translate } from "../../../i18n"
import { color } from "../../../theme"
import { showToast } from "../../../utils/toast"
import { TagListItem } from "../../clients/tag-list-item"
import { both, type Section } from "../section"

/**
 * A list long enough to show how the picker copes with thousands of rows. One row comes already
 * selected: index 2, which is "Client 3".
 */
const clients = Array.from({ length: 5000 }, (_, index) => ({
  _id: `${index}`,
  name: `Client ${index + 1}`,
  local_name: `عميل ${index + 1}`,
  is_selected: index === 2,
}))

/**
 * Both uses share this code, and only `isMultiSelect` differs. The selection arrives as an array
 * either way, so joining the names works for one client as for several.
 */
const PickerDemo = ({ isMultiSelect }: { isMultiSelect: boolean }) => {
  // Null until the picker has set its handle, hence the optional calls below.
  const sheet = useRef<SheetHandle>(null)
  const [chosen, setChosen] = useState("")
  return (
    <>
      <Button
        text={isMultiSelect ? "Several of 5,000" : "One of 5,000"}
        onPress={() => sheet.current?.show()}
      />
      <Text testID="chosen">{chosen}</Text>
      <PickerActionSheet
        actionSheetRef={sheet}
        options={clients}
        isMultiSelect={isMultiSelect}
        title="client"
        color={color.primary}
        submitBtn={(selection) => {
          // Submitting leaves the sheet open, so it is hidden here. Two chosen clients read
          // "Client 3, Client 7", and an empty selection gives an empty text.
          setChosen(selection.map(({ name }) => name).join(", "))
          void sheet.current?.hide()
        }}
      />
    </>
  )
}

/** Pages of 20, as the back office sends them. */
const PagesDemo = () => {
  const sheet = useRef<SheetHandle>(null)
  // How many clients have been "received". The options are the first `count` of the list, so a new
  // page extends the rows and never reorders them. Past 5,000, `slice` simply returns the whole
  // list.
  const [count, setCount] = useState(20)
  const [isLoading, setIsLoading] = useState(false)
  // Imitates a request that takes a second: the loading flag goes up at once, then the timer
  // lowers it and adds a page, from 20 to 40 and so on. The updater form adds to the count as it
  // is when the timer fires, not as it was when the page was asked for.
  const getPage = () => {
    setIsLoading(true)
    setTimeout(() => {
      setIsLoading(false)
      setCount((before) => before + 20)
    }, 1000)
  }
  return (
    <>
      <Button text="Page by page" onPress={() => sheet.current?.show()} />
      <PickerActionSheet
        actionSheetRef={sheet}
        options={clients.slice(0, count)}
        title="chain"
        hasPages
        getPage={getPage}
        isLoading={isLoading}
        color={color.primary}
        submitBtn={() => void sheet.current?.hide()}
      />
    </>
  )
}

/**
 * No ref is needed here: the button finds the sheet by its id, so the string passed to `show` must
 * equal the sheet's `id`. The 40 rows are meant to overflow half the height, so the content
 * scrolls.
 */
const SheetDemo = () => (
  <>
    <Button text="Sheet by its id" onPress={() => SheetManager.show("gallery")} />
    <BottomSheet
      id="gallery"
      gestureEnabled
      bounceOnOpen
      containerStyle={{ height: "50%" }}
      onClose={() => showToast("closed", null, 1000, "info")}
    >
      <SheetScrollView contentContainerStyle={{ padding: 16, gap: 16 }}>
        {clients.slice(0, 40).map(({ _id, name, local_name }) => (
          <Text key={_id}>{both(name, local_name)}</Text>
        ))}
      </SheetScrollView>
    </BottomSheet>
  </>
)

/**
 * The component reports an index, which is looked up in the same `options` array. Cancel stands
 * last, so both button indexes are 2 and must move if an option is added before it.
 */
const ActionSheetDemo = () => {
  const sheet = useRef<Pick<SheetHandle, "show">>(null)
  const options = [both("Call", "اتصال"), both("Directions", "الاتجاهات"), translate("common.cancel")]
  return (
    <>
      <Button text="Actions" onPress={() => sheet.current?.show()} />
      <ActionSheet
        actionSheetRef={sheet}
        title={both("Al-Nour Market", "سوق النور")}
        options={options}
        cancelButtonIndex={2}
        destructiveButtonIndex={2}
        onPress={(index) => showToast(options[index] ?? "", null, 1000, "info")}
      />
    </>
  )
}

/**
 * Each text is also used as a key and as the mark of what is ticked, so no two may be equal.
 */
const feedback = [
  both("Order taken", "تم أخذ الطلب"),
  both("Owner absent", "المالك غائب"),
  both("Closed", "مغلق"),
]

/**
 * The caller's labels become rows whose `_id` is their position, so the first row has the id 0,
 * which is falsy. `id` and `name` tell the dialog which properties to read. With `canSkip` the
 * cancel button is left in; an empty `labels` shows the dialog without rows.
 */
const SingleChoiceDemo = ({ labels, canSkip = false }: { labels: string[]; canSkip?: boolean }) => {
  const [isOpen, setIsOpen] = useState(false)
  return (
    <>
      <Button
        text={canSkip ? "Can be skipped" : labels.length ? "One of a few" : "Without rows"}
        onPress={() => setIsOpen(true)}
      />
      <SingleListSelect
        isVisible={isOpen}
        title={both("Select visit feedback option", "اختر نتيجة الزيارة")}
        data={labels.map((label, _id) => ({ _id, label }))}
        id="_id"
        name="label"
        hideCancel={!canSkip}
        closeModal={() => setIsOpen(false)}
        handleSubmit={({ label }) => showToast(label, null, 1000, "success")}
      />
    </>
  )
}

/**
 * Several rows can be checked at once. A press removes the title if it is in the array and appends
 * it if not, each time as a new array.
 */
const TagsDemo = () => {
  const [checked, setChecked] = useState<string[]>([])
  return feedback.map((title) => (
    <TagListItem
      key={title}
      title={title}
      isChecked={checked.includes(title)}
      handlePressItem={() =>
        setChecked(checked.includes(title) ? checked.filter((other) => other !== title) : [...checked, title])
      }
    />
  ))
}

/**
 * Only one text is held, so ticking a row unticks the one before, and pressing a ticked row leaves
 * it ticked. The second row carries a note with the client's distance, and the third has a box.
 */
const TicksDemo = () => {
  const [ticked, setTicked] = useState<string>()
  return feedback.map((text, index) => (
    <TickRow
      key={text}
      text={text}
      note={index === 1 && <ClientPlace client={{ distance: 350, latitude: 32 }} showNearByClients />}
      hasBox={index === 2}
      isTicked={ticked === text}
      onPress={() => setTicked(text)}
    />
  ))
}

/**
 * The mark only draws the state. The press, the role and the checked state for screen readers come
 * from the `Pressable` around it.
 */
const SwitchDemo = () => {
  const [isOn, setIsOn] = useState(false)
  return (
    <Pressable role="switch" aria-checked={isOn} onPress={() => setIsOn(!isOn)}>
      <SwitchMark isOn={isOn} />
    </Pressable>
  )
}

const days = [
  { key: "today", label: both("Today", "اليوم") },
  { key: "week", label: both("This week", "هذا الأسبوع") },
]

const SegmentsDemo = () => {
  const [active, setActive] = useState("today")
  return <Segments segments={days} active={active} onPress={setActive} />
}

/**
 * Tabs are chosen by position, unlike the segments, which go by key. The same two days serve both:
 * index 1 here is "week" there.
 */
const TabsDemo = () => {
  const [index, setIndex] = useState(0)
  const tabs = days.map(({ key, label }) => ({ key, title: label, scene: <Text>{label}</Text> }))
  return (
    <View style={{ height: 160 }}>
      <TabView tabs={tabs} index={index} onIndexChange={setIndex} />
    </View>
  )
}

export const choiceSections: Section[] = [
  {
    title: "Picker",
    // Each picker has its own ref and state, so the three sheets open independently.
    Demo: () => (
      <>
        <PickerDemo isMultiSelect={false} />
        <PickerDemo isMultiSelect />
        <PagesDemo />
      </>
    ),
  },
  { title: "Bottom sheet", Demo: SheetDemo },
  { title: "Action sheet", Demo: ActionSheetDemo },
  {
    title: "Single choice",
    Demo: () => (
      <>
        <SingleChoiceDemo labels={feedback} />
        <SingleChoiceDemo labels={feedback} canSkip />
        <SingleChoiceDemo labels={[]} />
      </>
    ),
  },
  { title: "Tag rows", Demo: TagsDemo },
  { title: "Tick rows", Demo: TicksDemo },
  { title: "Switch", Demo: SwitchDemo },
  { title: "Segments", Demo: SegmentsDemo },
  { title: "Tabs", Demo: TabsDemo },
]

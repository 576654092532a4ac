/*
 * Shows cards, tiles, avatars, swipeable rows, floating buttons and a grid with fixed sample data,
 * and exports them as a list of sections. Presses mostly end in a toast, so the components run
 * without a navigator or a store. Only the swipe demo keeps state, since its rows can be removed.
 * Texts go through `both`, which picks Arabic or English by the direction of the layout.
 */
import { useState } from "react"
import { View } from "react-native"
import { ActivityView } from "../../../components/activity-view"
import { avatarColorOf, ClientAvatar } from "../../../components/client-avatar"
import { FloatingButton } from "../../../components/floating-button"
import { Icon } from "../../../components/icon"
import { images } from "../../../components/images"
import { MainActiviteCard } from "../../../components/main-activite-card"
import { Swiper } from "../../../components/swiper"
import { Text, TextInput } from "../../../components/text"
import { color } from "../../../theme"
import { showToast } from "../../../utils/toast"
import { FloatingAction } from "../../maintenance/floating-action"
import { GridListView } from "../../retail-execution/grid-list-view"
import { both, type Section } from "../section"

/**
 * Takes a single string, so it can be passed straight in as a callback as well as called with a
 * fixed word.
 */
const say = (what: string) => showToast(what, null, 1000, "info")

/**
 * `navigation` is given the toast function in place of a navigator, so a press never leaves the
 * gallery. The second card adds a badge with the number 3; the negative margin widens both cards
 * by 16 on each side.
 */
const CardsDemo = () => (
  <View style={{ marginHorizontal: -16 }}>
    <MainActiviteCard
      title={both("Sales order", "أمر بيع")}
      iconName="cart"
      iconFont={20}
      iconType="Ionicons"
      iconBoxColor={color.salesOrder}
      routeName="salesScreen"
      navigation={say}
    />
    <MainActiviteCard
      title={both("Reminders", "التذكيرات")}
      iconName="bell"
      iconFont={18}
      iconType="FontAwesome5"
      iconBoxColor={color.activity.audit}
      routeName="reminderScreen"
      navigation={say}
      hasBadge
      badgeNumber={3}
    />
  </View>
)

/**
 * Removing a row filters by its number, which works because the numbers are unique: pressing on 2
 * turns [1, 2, 3] into [1, 3]. The number is also the key, so the rows that stay keep their own
 * swipe state, which an index as key would mix up. Row 3 differs by having `showMe` false.
 */
const SwipeDemo = () => {
  const [lines, setLines] = useState([1, 2, 3])
  return lines.map((line) => (
    <Swiper key={line} showMe={line !== 3} onPress={() => setLines(lines.filter((other) => other !== line))}>
      <View style={{ height: 64, justifyContent: "center", backgroundColor: color.light }}>
        <Text>
          {both("Basket line", "سطر السلة")} {line}
        </Text>
      </View>
    </Swiper>
  ))
}

/**
 * The fixed height gives the floating buttons an area to sit in. The `end` offsets of 240 and 320
 * keep the two single buttons apart from each other. Of the two actions, only the invoice sets a
 * background of its own.
 */
const FloatingDemo = () => (
  <View style={{ height: 600 }}>
    <FloatingAction
      actions={[
        {
          key: "invoice",
          name: both("Create An Invoice", "إنشاء فاتورة"),
          icon: <Icon name="receipt" color={color.light} />,
          style: { backgroundColor: color.salesInvoice },
          onPressItem: say,
        },
        {
          key: "proforma",
          name: both("Create a Sales Order", "إنشاء أمر بيع"),
          icon: <Icon name="cart" color={color.light} />,
          onPressItem: say,
        },
      ]}
    />
    <FloatingButton iconName="plus" iconType="AntDesign" onPress={() => say("add")} style={{ end: 240 }} />
    <FloatingButton
      iconName="md-add"
      iconType="Ionicons"
      onPress={() => say("add")}
      color="rgb(48,188,150)"
      style={{ end: 320 }}
    />
  </View>
)

/**
 * The count is odd on purpose for two columns: 31 items fill 15 rows and leave one item alone in
 * the 16th. Ids run from "0" to "30" and names from "1" to "31".
 */
const shelves = Array.from({ length: 31 }, (_, index) => ({ _id: `${index}`, name: `${index + 1}` }))

/**
 * The inputs get no value and no change handler, so what is typed lives only in the native input.
 * The fixed height bounds the list, so that the 31 items have to scroll within it.
 */
const GridDemo = () => (
  <View style={{ height: 600 }}>
    <GridListView
      data={shelves}
      numColumns={2}
      _id="_id"
      style={{ paddingBottom: 40 }}
      renderItem={({ item }) => (
        <View style={{ margin: 4, padding: 8, borderRadius: 8, backgroundColor: color.lightGray }}>
          <TextInput placeholder={item.name} inputMode="numeric" style={{ minHeight: 48 }} />
        </View>
      )}
    />
  </View>
)

export const cardSections: Section[] = [
  { title: "Activity cards", Demo: CardsDemo },
  {
    title: "Activity tiles",
    // The icon is either an object with a name or an image source, as in the third tile. The
    // disabled tile has no `onPress`, and it alone sets a size.
    Demo: () => (
      <View style={{ flexDirection: "row", justifyContent: "space-around" }}>
        <ActivityView
          icon={{ name: "camera" }}
          title={both("Photo", "صورة")}
          iconColor={color.activity.photo}
          borderColor={color.activity.photo}
          onPress={() => say("photo")}
        />
        <ActivityView
          icon={{ name: "document-text" }}
          title={both("Form", "نموذج")}
          size={100}
          iconColor={color.activity.form}
          disabled
        />
        <ActivityView
          icon={images.photo}
          title={both("Picture", "صورة")}
          fillImage
          borderColor={color.activity.photo}
          onPress={() => say("picture")}
        />
      </View>
    ),
  },
  {
    title: "Avatars",
    // The empty name shows the avatar that has no letters to draw on. The names also serve as
    // keys, so they must differ. Only the first avatar, at index 0, is marked as verified.
    Demo: () => (
      <View style={{ flexDirection: "row", gap: 16 }}>
        {[both("Al-Nour Market", "سوق النور"), both("Cairo Foods", "أغذية القاهرة"), ""].map(
          (name, index) => (
            <ClientAvatar
              key={name}
              name={name}
              avatarColor={avatarColorOf(name)}
              isLocationVerified={index === 0}
            />
          ),
        )}
      </View>
    ),
  },
  { title: "Swipe to delete", Demo: SwipeDemo },
  { title: "Floating actions", Demo: FloatingDemo },
  { title: "Grid", Demo: GridDemo },
]

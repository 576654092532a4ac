/*
 * Shows the text presets, the collapsible long text and the header controls. The demos keep no
 * state: presses on the header controls end in a short toast that names the control, so that each
 * handler can be seen to work.
 */
import { View } from "react-native"
import { Header } from "../../../components/header"
import { HeaderAction, HeaderIconBtn } from "../../../components/header-controls"
import { Text, type TextPreset } from "../../../components/text"
import { translate } from "../../../i18n"
import { color } from "../../../theme"
import { showToast } from "../../../utils/toast"
import { MoreLessText } from "../../maintenance/more-less-text"
import { both, type Section } from "../section"

const presets: TextPreset[] = ["default", "bold", "header", "fieldLabel", "secondary"]

/**
 * Each version ends with a space, so that the sentences stay apart when the text is repeated
 * below.
 */
const description = both(
  "The cooler in the second aisle doesn't keep its temperature. The technician has replaced the seal of the door and cleaned the condenser. ",
  "الثلاجة في الممر الثاني لا تحافظ على درجة حرارتها. استبدل الفني إطار الباب ونظّف المكثّف. ",
)

/**
 * Returns a handler instead of showing the toast at once, so it can be called while rendering:
 * tapped("back") does nothing until the control is pressed.
 */
const tapped = (what: string) => () => showToast(what, null, 1000, "info")

export const textSections: Section[] = [
  {
    title: "Text",
    // The last two lines bypass both(), so they stay in Latin characters in either language and
    // show how such text sits in a right-to-left layout.
    Demo: () => (
      <>
        {presets.map((preset) => (
          <Text key={preset} preset={preset}>
            {both("Al-Nour Market", "سوق النور")} ({preset})
          </Text>
        ))}
        <Text maxLength={12}>{both("Cut after twelve characters", "يُقطع بعد اثني عشر حرفًا")}</Text>
        <Text>+20 100 555 0199</Text>
        <Text>Latin words</Text>
      </>
    ),
  },
  {
    title: "Long text",
    // The same limit of four lines is given to a text repeated four times and to a short one, to
    // show the control with and without something to hide.
    Demo: () => (
      <>
        <MoreLessText text={description.repeat(4)} linesToShow={4} />
        <MoreLessText text={both("Two lines at most.", "سطران على الأكثر.")} linesToShow={4} />
      </>
    ),
  },
  {
    title: "Headers",
    Demo: () => (
      <>
        <Header
          title={both("Products", "المنتجات")}
          headerRightText={translate("common.submit")}
          headerRightPress={tapped("submit")}
          navigation={{ goBack: tapped("back") }}
          color={color.azureRadiance}
        />
        <Header
          title={both("Note", "ملاحظة")}
          navigation={{ goBack: tapped("back") }}
          color={color.primary}
        />
        <View
          style={{ flexDirection: "row", justifyContent: "space-between", backgroundColor: color.lightGray }}
        >
          {HeaderIconBtn(tapped("menu"), "ios-menu", "Ionicons", "LEFT")}
          {HeaderAction(tapped("save"), translate("common.save"))}
          {HeaderIconBtn(tapped("print"), "printer", "MaterialCommunityIcons", "RIGHT")}
        </View>
      </>
    ),
  },
]

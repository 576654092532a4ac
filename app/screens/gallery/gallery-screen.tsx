import { NavigationContainer } from "@react-navigation/native"
import { useEffect } from "react"
import { ScrollView, View } from "react-native"
import { SafeAreaView } from "react-native-safe-area-context"
import { Icon } from "../../components/icon"
import { Pressable } from "../../components/pressable"
import { Text } from "../../components/text"
import { changeApplicationLanguaguage, isRTL } from "../../i18n"
import { color } from "../../theme"
import { sections } from "./sections"

// The address chooses what is shown: `?gallery` the list, `?gallery=Toasts` one section, `&lang=ar` Arabic.
const address = new URLSearchParams(location.search)
const open = (gallery: string, lang = address.get("lang") ?? "") => {
  location.search = `${new URLSearchParams({ gallery, ...(lang && { lang }) })}`
}

const useLanguageOfAddress = () =>
  useEffect(() => {
    const lang = address.get("lang")
    if ((lang !== "en" && lang !== "ar") || (lang === "ar") === isRTL()) return
    void changeApplicationLanguaguage({ newLanguage: lang })
  }, [])

/** For developers: every shared component in its states, in both languages. */
export const GalleryScreen = () => {
  useLanguageOfAddress()
  const chosen = sections.find(({ title }) => title === address.get("gallery"))
  return (
    <SafeAreaView style={{ flex: 1, backgroundColor: color.background }}>
      <View style={{ flexDirection: "row", alignItems: "center", height: 56, paddingHorizontal: 16, gap: 8 }}>
        {chosen && (
          <Pressable role="button" aria-label="All" onPress={() => open("")} hitSlop={12}>
            <Icon name="chevron-back" />
          </Pressable>
        )}
        <Text preset="header" style={{ flex: 1 }} numberOfLines={1}>
          {chosen?.title ?? "Gallery"}
        </Text>
        <Pressable
          role="button"
          onPress={() => open(chosen?.title ?? "", isRTL() ? "en" : "ar")}
          style={{ minHeight: 48, justifyContent: "center" }}
        >
          <Text style={{ color: color.azureRadiance }}>{isRTL() ? "English" : "العربية"}</Text>
        </Pressable>
      </View>
      {chosen ? (
        <ScrollView contentContainerStyle={{ padding: 16, gap: 12 }} keyboardShouldPersistTaps="handled">
          {/* Components that open over the screen need a navigator, for the back key. */}
          <NavigationContainer>
            <chosen.Demo />
          </NavigationContainer>
        </ScrollView>
      ) : (
        <ScrollView>
          {sections.map(({ title }) => (
            <Pressable
              key={title}
              role="button"
              onPress={() => open(title)}
              style={{ minHeight: 48, justifyContent: "center", paddingHorizontal: 16 }}
            >
              <Text>{title}</Text>
            </Pressable>
          ))}
        </ScrollView>
      )}
    </SafeAreaView>
  )
}

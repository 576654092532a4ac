import { useNavigation } from "@react-navigation/native"
import { type ReactNode, useLayoutEffect } from "react"
import { Pressable, StyleSheet, View } from "react-native"
import { Icon } from "../../components/icon"
import { Text } from "../../components/text"

/** The header of a tab of maintenance: the way home, and what can be done with the list. */
export const useTabHeader = (actions?: ReactNode) => {
  const navigation = useNavigation()
  useLayoutEffect(() => {
    const goHome = () => {
      const around = navigation.getParent()
      // Home is below all tabs. For an admin it is the first of them.
      if (around?.canGoBack()) around.goBack()
      else navigation.goBack()
    }
    navigation.setOptions({
      headerTitleAlign: "center",
      headerLeft: () => (
        <Pressable role="button" onPress={goHome} style={styles.home}>
          <Icon name="chevron-back" />
          <Text tx="appDrawer.home" />
        </Pressable>
      ),
      headerRight: () => <View style={styles.actions}>{actions}</View>,
    })
  })
}

const styles = StyleSheet.create({
  home: { flexDirection: "row", alignItems: "center", minHeight: 48, paddingHorizontal: 8 },
  actions: { flexDirection: "row", alignItems: "center" },
})

import { NavigationContainer } from "@react-navigation/native"
import { createNativeStackNavigator } from "@react-navigation/native-stack"
import { act, fireEvent, render, screen } from "@testing-library/react-native"
import type { ReactNode } from "react"
import { Text } from "react-native"
import { BottomSheet, SheetManager } from "../components/bottom-sheet"
import { Dialog } from "../components/dialog"
import { guarded } from "./layouts"

jest.unmock("../components/loading/use-settled")

const Stack = createNativeStackNavigator()

type Opened = (props: { children: ReactNode }) => ReactNode
const opened: Record<string, Opened> = {
  sheet: ({ children }) => <BottomSheet id="picker">{children}</BottomSheet>,
  dialog: ({ children }) => <Dialog isVisible>{children}</Dialog>,
  screen: ({ children }) => (
    <NavigationContainer>
      <Stack.Navigator screenLayout={guarded}>
        <Stack.Screen name="choice">{() => children}</Stack.Screen>
      </Stack.Navigator>
    </NavigationContainer>
  ),
}

test.each(Object.entries(opened))(
  "the second of two hasty presses chooses nothing in the %s that the first one has opened",
  async (_what, Opened) => {
    jest.useFakeTimers()
    const choose = jest.fn()
    render(
      <Opened>
        <Text onPress={choose}>option</Text>
      </Opened>,
    )
    act(() => SheetManager.show("picker"))
    const press = () => fireEvent.press(screen.getByText("option"))
    press()
    expect(choose).not.toHaveBeenCalled()
    await act(() => jest.advanceTimersByTimeAsync(1000))
    press()
    expect(choose).toHaveBeenCalledTimes(1)
    jest.useRealTimers()
  },
)

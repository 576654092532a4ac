import { act, render } from "@testing-library/react-native"
import { useToday } from "."
import { Empty, stacked } from "./testing"

let today: string
const Plan = () => {
  today = useToday()
  return null
}

test("a screen that stayed open over night knows the new day when somebody comes back to it", () => {
  jest.useFakeTimers({ now: new Date(2026, 4, 3, 23, 30) })
  const { navigation, view } = stacked({ plan: Plan, settings: Empty })
  render(view)
  expect(today).toBe("2026-05-03")
  act(() => navigation.navigate("settings"))
  jest.setSystemTime(new Date(2026, 4, 4, 7))
  act(() => navigation.goBack())
  expect(today).toBe("2026-05-04")
})

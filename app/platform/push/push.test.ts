import { OneSignal } from "react-native-onesignal"

jest.mock("react-native-onesignal", () => ({
  OneSignal: { initialize: jest.fn(), Notifications: { addEventListener: jest.fn() } },
}))

// The test set-up replaces the phone's module with the browser's.
const { push } = jest.requireActual<typeof import(".")>(".")

test("a notification that is tapped while the application has no window opens with the next one, once", () => {
  push.start("id")
  const opened: object[] = []
  const leave = push.onOpened((data) => opened.push(data))
  leave()
  const taps = jest.mocked(OneSignal.Notifications.addEventListener).mock.calls.map(([, tapped]) => tapped)
  for (const tapped of taps) tapped({ notification: { additionalData: { order: 1 } } } as never)
  expect(opened).toEqual([])
  push.onOpened((data) => opened.push(data))
  push.onOpened((data) => opened.push(data))
  expect(opened).toEqual([{ order: 1 }])
})

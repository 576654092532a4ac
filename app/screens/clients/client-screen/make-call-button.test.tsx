/*
 * A call is started, the button is unmounted and mounted again, and the call is then ended, all
 * with the same stores. The clock and the alert are replaced, so the durations are exact and the
 * test itself answers each question.
 */
import { act, fireEvent, render, screen } from "@testing-library/react-native"
import { Alert } from "react-native"
import { RootStoreProvider } from "../../../models"
import { Environment } from "../../../models/environment"
import { createRootStore } from "../../../models/root-store/root-store"
import { signedInPhone, startTestOffice } from "../../../services/api/testing"
import { MakeCallButton } from "./make-call-button"

let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice()
})
afterAll(() => office.close())

test("a call goes on while the screen is left, and ends once", async () => {
  const { api } = await signedInPhone("call")
  const stores = createRootStore(new Environment(api))
  const asked = jest.spyOn(Alert, "alert").mockImplementation()
  const now = jest.spyOn(Date, "now").mockReturnValue(1_000_000)
  const show = async () => {
    const { unmount } = render(
      <RootStoreProvider value={stores}>
        <MakeCallButton repCanMakeCall />
      </RootStoreProvider>,
    )
    // Lets the button's first read of the stored times finish before anything is checked.
    await act(async () => {})
    return unmount
  }
  const press = async () => {
    fireEvent.press(screen.getByRole("button"))
    // Answers the latest alert by its second button, the one that confirms.
    await act(async () => asked.mock.lastCall?.[2]?.[1]?.onPress?.())
  }

  const leave = await show()
  expect(screen.getByText("START CALL")).toBeOnTheScreen()
  await press()
  leave()

  now.mockReturnValue(1_000_000 + 65_000)
  await show()
  expect(screen.getByText("00:01:05")).toBeOnTheScreen()
  // 90,061 seconds are 25 hours, 1 minute and 1 second: the hours go on past 24 and don't wrap
  // into days.
  now.mockReturnValue(1_000_000 + 90_061_000)
  await press()
  expect(screen.getByText("25:01:01")).toBeOnTheScreen()
  // The call has ended, so this third press must not ask again: the count stays at two.
  fireEvent.press(screen.getByRole("button"))
  expect(asked).toHaveBeenCalledTimes(2)
  expect(await stores.visitStore.getStartEndCall()).toEqual({
    call_start_time: "1000000",
    call_end_time: "91061000",
  })
})

import { act, fireEvent, render, screen } from "@testing-library/react-native"
import { CameraView } from "expo-camera"
import { translate } from "../../i18n"
import { permissions } from "../../platform/permissions"
import { BarCode } from "."

const [found, hideMe] = [jest.fn(), jest.fn()]
beforeEach(() => jest.clearAllMocks())

const open = async (answer: Promise<"granted" | "denied">) => {
  jest.spyOn(permissions.camera, "ask").mockReturnValue(answer)
  render(<BarCode onBarCodeDeceted={found} hideMe={hideMe} />)
  await act(async () => {})
}

test.each([
  { state: "nobody has answered yet", answer: new Promise<never>(() => {}) },
  { state: "the camera is refused", answer: Promise.resolve("denied" as const) },
  { state: "it reads", answer: Promise.resolve("granted" as const) },
])("the scanner can be left while $state", async ({ answer }) => {
  await open(answer)
  fireEvent.press(screen.getByText(translate("salesOrderScreen.touchHide")))
  expect(hideMe).toHaveBeenCalledTimes(1)
})

test("of two codes in quick succession only the first counts", async () => {
  await open(Promise.resolve("granted"))
  const { onBarcodeScanned } = screen.UNSAFE_getByType(CameraView).props
  act(() => {
    onBarcodeScanned({ data: "5901234123457" })
    onBarcodeScanned({ data: "96385074" })
  })
  expect(found.mock.calls).toEqual([["5901234123457"]])
})

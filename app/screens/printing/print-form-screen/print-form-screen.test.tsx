import { act, fireEvent, render, screen, waitFor } from "@testing-library/react-native"
import { Empty, stacked } from "../../../components/navigating/testing"
import { translate } from "../../../i18n"
import { RootStoreProvider } from "../../../models"
import { phoneAtClient } from "../../../models/visit-store/testing"
import { pdf } from "../../../platform/pdf"
import { startTestOffice } from "../../../services/api/testing"
import { PrintFormScreen } from "."

let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice()
})
afterAll(() => office.close())

test("who doesn't wait for the page of the back office can share it all the same when it comes", async () => {
  const { stores } = await phoneAtClient("impatient")
  const { formStore } = stores
  formStore.updateSelectedFormHistory({ ...formStore.selectedFormHistory, _id: "filled" })
  const world = office.world("impatient")
  world.fail({ call: "GET /sales/quick-convert-to-pdf/*", delayMs: 300 })
  const share = jest.spyOn(pdf, "shareFrom").mockResolvedValue(undefined)
  const { navigation, view } = stacked({ forms: Empty, form: PrintFormScreen })
  render(<RootStoreProvider value={stores}>{view}</RootStoreProvider>)
  act(() => navigation.navigate("form"))
  fireEvent.press(screen.getByLabelText(translate("common.share")!))
  fireEvent.press(await screen.findByText(translate("common.sharingA4")!))
  const conversion = await waitFor(() => {
    const [found] = world.tables.conversions.slice() as { _id: string }[]
    expect(found).toBeTruthy()
    return found!
  })
  const print_media = { publicUrl: "https://files.example/form.pdf" }
  world.tables.conversions.put({ _id: conversion._id, state: "completed", print_media })
  act(() => navigation.goBack())
  await waitFor(() => expect(share).toHaveBeenCalledWith(print_media.publicUrl, expect.anything()))
})

import { openTestDatabase } from "../database/testing"
import { OtherHelper } from "./other-helper"
import { PlansHelper } from "./plans-helper"
import { PrinterPaperHelper } from "./printer-paper-helper"

test("a new phone knows its defaults, and a forgotten call leaves everything else", async () => {
  await openTestDatabase()
  const state = async () => ({
    ...(await OtherHelper.getStartEndCall()),
    ...(await OtherHelper.getPrinterAddress()),
    setup: await OtherHelper.getSetupStatus(),
    nearBy: await new PlansHelper().getNearBy(),
    width: await new PrinterPaperHelper().getPaperWidth(),
  })
  const fresh = {
    call_start_time: null,
    call_end_time: null,
    printerAddress: null,
    setup: false,
    nearBy: false,
    width: 576,
  }
  expect(await state()).toEqual(fresh)

  await OtherHelper.setStartCall("1700000000000")
  expect(await state()).toEqual({ ...fresh, call_start_time: "1700000000000" })
  await OtherHelper.setEndCall("1700000060000")
  expect(await OtherHelper.setSetupStatus(true)).toBe(true)
  await OtherHelper.setPrinterAddress("00:11")
  await new PlansHelper().setNearBy(true)
  await OtherHelper.resetStartEndCall()
  expect(await state()).toEqual({ ...fresh, setup: true, printerAddress: "00:11", nearBy: true })
  await OtherHelper.setPrinterAddress(null)
  expect(await state()).toEqual({ ...fresh, setup: true, nearBy: true })
})

import { openTestDatabase } from "../database/testing"
import { StartEndDayTimeHelper } from "./start-end-day-time-helper"

test("the day is one record: what isn't given stays, and before the first day nothing has begun", async () => {
  await openTestDatabase()
  const read = () => StartEndDayTimeHelper.getStartEndOfDayTimeWorking()
  const noDay = {
    startTime: 0,
    endTime: 0,
    timeZone: "Asia/Amman",
    startTimes: [],
    endTimes: [],
    open: false,
    odometer: 0,
  }
  expect(await read()).toEqual(noDay)
  await StartEndDayTimeHelper.updateStartEndOfDayTimeWroking({
    startTime: 5,
    startTimes: [1, 5],
    odometer: 70,
  })
  // The back office also sends the day's plan, which is stored elsewhere.
  const received = { open: true, endTime: 9, plan: {} }
  await StartEndDayTimeHelper.updateStartEndOfDayTimeWroking(received)
  expect(await read()).toEqual({
    ...noDay,
    startTime: 5,
    endTime: 9,
    startTimes: [1, 5],
    open: true,
    odometer: 70,
  })
})

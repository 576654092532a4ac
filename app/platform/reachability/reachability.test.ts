import { DeviceEventEmitter, NativeModules } from "react-native"

const network = (type: string, isConnected = true) => ({ type, isConnected, details: {} })

test("where nobody answers, a phone that changes networks asks no more often, and tells what changes", async () => {
  jest.useFakeTimers()
  let isAnswered = false
  const ask = jest.spyOn(globalThis, "fetch").mockImplementation(async () => {
    if (!isAnswered) await new Promise(() => {})
    return new Response(null, { status: 204 })
  })
  NativeModules.RNCNetInfo.getCurrentState = async () => network("wifi")
  const { watchReachability } = require(".") as typeof import(".")
  const told: boolean[] = []
  const stop = watchReachability((isReachable) => told.push(isReachable))
  const change = (state: object) => DeviceEventEmitter.emit("netInfo.networkStatusDidChange", state)
  const minutes = (count: number) => jest.advanceTimersByTimeAsync(count * 60_000)

  for (let drive = 0; drive < 20; drive++) {
    await minutes(1.1)
    change(network(drive % 2 ? "wifi" : "cellular"))
  }
  isAnswered = true
  await minutes(1)
  ask.mockClear()
  await minutes(10)
  expect(ask).toHaveBeenCalledTimes(10)
  change(network("none", false))
  expect(told).toEqual([false, true, false])
  stop()
  ask.mockClear()
  await minutes(10)
  expect(ask).not.toHaveBeenCalled()
})

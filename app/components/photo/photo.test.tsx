/*
 * Checks when `Photo` drops a picture and when it asks for one again, by looking at the `Image` it
 * renders. Nothing is downloaded: failures are sent as events, and the network is a flag in a
 * small store.
 */
import { act, fireEvent, render } from "@testing-library/react-native"
import { Image } from "expo-image"
import { observable, runInAction } from "mobx"
import type { ReactNode } from "react"
import { type RootStore, RootStoreProvider } from "../../models"
import { Photo } from "."

/**
 * Observable, so that a change reaches the rendered photo. Both tests share it, and `comeBack`
 * leaves it connected.
 */
const networkInfoStore = observable({ isConnected: true })
const wrapper = ({ children }: { children: ReactNode }) => (
  <RootStoreProvider value={{ networkInfoStore } as RootStore}>{children}</RootStoreProvider>
)

test("a row that a list uses again doesn't go on showing the former picture while, or because, its own can't be had", () => {
  const view = render(<Photo address="https://company/butter.jpg" />, { wrapper })
  const keyNow = () => view.UNSAFE_getByType(Image).props.recyclingKey
  const before = keyNow()
  view.rerender(<Photo address="https://company/labneh.jpg" />)
  // The view removes the old picture when its key changes.
  expect([before, keyNow()].every(Boolean)).toBe(true)
  expect(keyNow()).not.toBe(before)
})

test("a picture that failed without a network is asked for again when it returns, and one that came isn't", () => {
  const view = render(<Photo address="https://company/butter.jpg" />, { wrapper })
  const loaded = () => view.UNSAFE_getByType(Image)
  // Takes the network away and brings it back, each in its own `act` so that React renders in
  // between. A different instance afterwards means that the picture was mounted anew.
  const comeBack = () => {
    const before = loaded().instance
    for (const isConnected of [false, true])
      act(() => runInAction(() => Object.assign(networkInfoStore, { isConnected })))
    return loaded().instance !== before
  }
  expect(comeBack()).toBe(false)
  fireEvent(loaded(), "error", { error: "offline" })
  expect(comeBack()).toBe(true)
  // The new picture hasn't failed, so the earlier error must not count again.
  expect(comeBack()).toBe(false)
})

import { act, render } from "@testing-library/react-native"
import { observer } from "mobx-react-lite"
import { useState } from "react"
import { AppState } from "react-native"
import { stacked } from "../../components/navigating/testing"
import { RootStoreProvider } from "../../models"
import { Environment } from "../../models/environment"
import { createRootStore } from "../../models/root-store/root-store"
import { Api } from "../../services/api"
import { useNews } from "./use-news"

const fetch = jest.fn(async () => {})
let openTab: (tab: number) => void
const Orders = observer(function Orders() {
  const [tab, setTab] = useState(0)
  openTab = setTab
  useNews(fetch, tab)
  return null
})

test("news come with the network, in a tab, and with each return to the application", () => {
  const listen = jest.spyOn(AppState, "addEventListener")
  const stores = createRootStore(new Environment(new Api()))
  const { networkInfoStore } = stores
  networkInfoStore.updateIsConnected(false)
  render(<RootStoreProvider value={stores}>{stacked({ orders: Orders }).view}</RootStoreProvider>)
  expect(fetch).toHaveBeenCalledTimes(0)
  act(() => networkInfoStore.updateIsConnected(true))
  expect(fetch).toHaveBeenCalledTimes(1)
  act(() => openTab(1))
  expect(fetch).toHaveBeenCalledTimes(2)

  const [, changed] = listen.mock.lastCall!
  changed("background")
  expect(fetch).toHaveBeenCalledTimes(2)
  changed("active")
  expect(fetch).toHaveBeenCalledTimes(3)
})

/*
 * Drives `PagedList` through the props it hands to `FlashList`, so that no real scrolling is
 * needed and the refresh ends exactly when the test says so.
 */
import { FlashList } from "@shopify/flash-list"
import { act, render, screen } from "@testing-library/react-native"
import { Environment, RootStoreProvider } from "../../models"
import { createRootStore } from "../../models/root-store/root-store"
import { Api } from "../../services/api"
import { Text } from "../text"
import { PagedList } from "./paged-list"

test("a list whose end comes near while it is being refreshed goes on afterwards: it tells only once", async () => {
  let refreshed = () => {}
  const onMore = jest.fn(async () => {})
  render(
    <RootStoreProvider value={createRootStore(new Environment(new Api()))}>
      <PagedList
        data={["first"]}
        renderItem={({ item }) => <Text text={item} />}
        onOpen={async () => {}}
        onRefresh={() => new Promise<void>((resolve) => (refreshed = resolve))}
        onMore={onMore}
      />
    </RootStoreProvider>,
  )
  // Lets `onOpen` finish. Until then there is only a placeholder and no `FlashList` to find.
  await act(async () => {})
  // Forgets calls made while the list first appeared.
  onMore.mockClear()
  const list = screen.UNSAFE_getByType(FlashList).props
  act(() => list.refreshControl.props.onRefresh())
  act(() => list.onEndReached())
  expect(onMore).not.toHaveBeenCalled()
  // Ending the refresh makes the list idle, and only then is the remembered report acted on.
  await act(async () => refreshed())
  expect(onMore).toHaveBeenCalledTimes(1)
})

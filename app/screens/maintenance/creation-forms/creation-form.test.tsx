import { act, fireEvent, render, screen } from "@testing-library/react-native"
import { stacked } from "../../../components/navigating/testing"
import { openTestDatabase } from "../../../database/testing"
import { RootStoreProvider } from "../../../models"
import { Environment } from "../../../models/environment"
import { createRootStore } from "../../../models/root-store/root-store"
import { Api } from "../../../services/api"
import { CreateWorkOrderScreen } from "./create-work-order-screen"

const places = ["Rainbow Street", "Garden Street", "Mecca Street"]

test.each([
  { picker: "Client *", name: "Al Noor" },
  { picker: "Assets", name: "Cooler" },
])(
  "of several called $name, each is told by its place, also in the form when it is chosen",
  async ({ picker }) => {
    const db = await openTestDatabase()
    for (const place of places) {
      db.save("Client", { client_id: place, name: "Al Noor", formatted_address: place })
      db.save("Asset", { _id: place, name: "Cooler", location: { _id: place, name: place, client: {} } })
    }
    const stores = createRootStore(new Environment(new Api()))
    const { view } = stacked({ form: CreateWorkOrderScreen })
    render(<RootStoreProvider value={stores}>{view}</RootStoreProvider>)

    await act(async () => fireEvent.press(screen.getByText(picker)))
    for (const place of places) expect(screen.getByText(place)).toBeTruthy()
    await act(async () => fireEvent.press(screen.getByText("Garden Street")))
    // Once in the list, and once in the form.
    expect(screen.getAllByText("Garden Street")).toHaveLength(2)
  },
)

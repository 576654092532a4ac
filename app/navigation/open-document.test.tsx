import { NavigationContainer } from "@react-navigation/native"
import { createNativeStackNavigator } from "@react-navigation/native-stack"
import { act, render } from "@testing-library/react-native"
import { Empty } from "../components/navigating/testing"
import { Environment } from "../models"
import { createRootStore } from "../models/root-store/root-store"
import { navigate, navigationRef } from "../platform/navigate"
import { signedInPhone, startTestOffice } from "../services/api/testing"
import { openDocument } from "./open-document"

const Stack = createNativeStackNavigator()
const screens = ["homeScreen", "basket", "workOrderDetailsScreen"]

test("a work order that comes late after its notification opens for nobody who has gone on to sell", async () => {
  const office = await startTestOffice()
  const { api } = await signedInPhone("tapped")
  const stores = createRootStore(new Environment(api))
  render(
    <NavigationContainer ref={navigationRef}>
      <Stack.Navigator>
        {screens.map((name) => (
          <Stack.Screen key={name} name={name} component={Empty} />
        ))}
      </Stack.Navigator>
    </NavigationContainer>,
  )
  const [order] = office.world("tapped").tables.workOrders.slice(0, 1)
  const tap = () => openDocument(stores, { document_type: "workorder", document_id: order?._id })

  const opening = tap()
  act(() => navigate("basket"))
  await act(() => opening)
  expect(stores.serviceStore.selectedWorkOrder._id).toBeUndefined()
  expect(navigationRef.getCurrentRoute()?.name).toBe("basket")

  await act(tap)
  expect(stores.serviceStore.selectedWorkOrder._id).toBe(order?._id)
  expect(navigationRef.getCurrentRoute()?.name).toBe("workOrderDetailsScreen")
  await office.close()
})

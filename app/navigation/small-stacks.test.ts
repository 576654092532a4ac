import { CommonActions, StackRouter } from "@react-navigation/native"
import { goesBack } from "./small-stacks"

test.each([
  { wanted: "salesInvoice", left: ["home", "salesScreen"] },
  { wanted: "salesOrder", left: ["home", "salesScreen", "workOrder", "salesScreen"] },
])("a catalogue that is open serves for its own document only: $wanted", ({ wanted, left }) => {
  const router = StackRouter({})
  const routeNames = ["home", "salesScreen", "workOrder"]
  const options = { routeNames, routeParamList: {}, routeGetIdList: {} }
  const routes = routeNames.map((name) => ({ key: name, name, params: { route: "salesInvoice" } }))
  const state = { ...router.getInitialState(options), routes, index: 2 }
  const action = CommonActions.navigate("salesScreen", { route: wanted })
  const next = goesBack(router).getStateForAction?.(state, action, options)
  expect(next?.routes.map(({ name }) => name)).toEqual(left)
})

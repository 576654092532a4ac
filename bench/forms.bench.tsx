/*
 * Measures typing in a form of 300 questions against typing in one of 10, which shows whether the
 * cost of a key grows with the form. Each form is the application's own screen, rendered over its
 * own stores and a stub API that answers with text questions. Both share one test database, which
 * must be open and hold the current visit before the first key is typed.
 */
import { NavigationContainer } from "@react-navigation/native"
import { createNativeStackNavigator } from "@react-navigation/native-stack"
import { act, render } from "@testing-library/react-native"
import { recordIds } from "../app/database/record-ids"
import { database } from "../app/database/records"
import { openTestDatabase } from "../app/database/testing"
import { RootStoreProvider } from "../app/models"
import { Environment } from "../app/models/environment"
import { createRootStore } from "../app/models/root-store/root-store"
import { FormDetails as Screen } from "../app/screens/forms/form-details-screen"
import type { Api } from "../app/services/api"
import { FormDetails } from "../app/services/api/models/forms"
import { compare } from "./compare"

const Stack = createNativeStackNavigator()

/** Opens a form with this many questions. Answers a function that types into the first one. */
const open = async (questions: number) => {
  const formDetails = Array.from({ length: questions }, (_, index) =>
    FormDetails.from({ key: `${index}`, name: `Question ${index}`, type: "text" }),
  )
  // The stub has just this one call, and the cast below hides that from the type checker.
  const api = { getFormDetails: async () => ({ kind: "ok", formDetails }) }
  const stores = createRootStore(new Environment(api as unknown as Api))
  stores.formStore.updateSelectedFormData({ formId: "form", formTitle: "Form" })
  const form = render(
    <RootStoreProvider value={stores}>
      <NavigationContainer>
        <Stack.Navigator screenOptions={{ headerShown: false }}>
          <Stack.Screen name="formDetailsScreen" component={Screen} />
        </Stack.Navigator>
      </NavigationContainer>
    </RootStoreProvider>,
  )
  const first = await form.findByLabelText("Question 0")
  return (round: number) => {
    // The round is part of each text, so round 3 types "3 0" to "3 19" and no key repeats the text
    // before it. Each key has its own act, which makes React finish its updates before the next
    // one; a single act around the loop could merge them.
    for (let key = 0; key < 20; key++) act(() => first.props.onChangeText(`${round} ${key}`))
  }
}

compare("a key in a form of 300 fields, to one of 10", 1.5, async () => {
  // With an open visit, each key also stores the answers.
  await openTestDatabase("phone")
  database().write(() => database().save("Visit", { _id: recordIds.CURRENT_VISIT_ID }))
  return { bare: await open(10), ours: await open(300) }
})

import { render, screen } from "@testing-library/react-native"
import type { RecordOf } from "../../../database/engine/types"
import { translate } from "../../../i18n"
import { phoneAtClient } from "../../../models/visit-store/testing"
import { startTestOffice } from "../../../services/api/testing"
import { SourceRow } from "./source-row"

let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice()
})
afterAll(() => office.close())

test("the question of a list shows what is answered, not what the back office proposes: only answers are sent", async () => {
  const { stores } = await phoneAtClient("proposed answers")
  const { storeChecks } = office.world("proposed answers").tables
  const { _id, entries, sources } = storeChecks.slice().at(-1) as unknown as RecordOf<"RetailExecution">
  const field = entries[0]!.fields[0]!._id
  const presets = [{ _id: "p1", template: _id, field, type: "Boolean", value: [true] }]
  storeChecks.put({ _id, sources: sources.map((source) => ({ ...source, presets })) })
  const { representativeStore, retailExecutionStore: store } = stores
  representativeStore.updateRepData({ ...representativeStore.repData, modules: ["Retail Execution"] })
  await store.syncRetailExecution()
  await store.getTemplateSources(_id)
  const ignore = () => {}
  const shown = () => {
    render(
      <SourceRow source={store.sources[0]!} isWrong={false} open={ignore} clear={ignore} answer={ignore} />,
    )
    return screen.getByRole("radio", { checked: true })
  }
  expect(shown()).toHaveAccessibleName("–")
  await store.updateTriStateSourceRetailExecutionFieldValues(0, true, _id)
  expect(shown()).toHaveAccessibleName(translate("common.yes"))
  await store.getTemplateSources(_id)
  expect(shown()).toHaveAccessibleName(translate("common.yes"))
})

import { inTurn } from "./in-turn"
import type { AlertButton, AlertRequest } from "./types"

test("alerts raised at once are shown one after the other, and each button acts once", () => {
  const shown: { request: AlertRequest; close: (pressed?: AlertButton) => void }[] = []
  const showAlert = inTurn((request, close) => shown.push({ request, close }))
  const done: string[] = []
  const button = (text: string, then?: () => void) => ({
    text,
    onPress: () => {
      done.push(text)
      then?.()
    },
  })

  const first = button("first", () => showAlert("raised by a button"))
  showAlert("unfinished job", undefined, [first])
  showAlert("open basket", "", [], { cancelable: true, onDismiss: () => done.push("dismissed") })
  expect(shown).toHaveLength(1)

  shown[0]!.close(first)
  expect(shown).toHaveLength(2)
  jest.spyOn(Date, "now").mockReturnValue(Date.now() + 1000)
  shown[1]!.close()
  expect(shown.map(({ request }) => request.title)).toEqual([
    "unfinished job",
    "open basket",
    "raised by a button",
  ])
  expect(done).toEqual(["first", "dismissed"])
})

test("a double press doesn't put aside the question that it raises", () => {
  const now = jest.spyOn(Date, "now").mockReturnValue(0)
  const closings: (() => void)[] = []
  const onDismiss = jest.fn()
  inTurn((_request, close) => closings.push(close))("End the visit?", "", [], { cancelable: true, onDismiss })
  now.mockReturnValue(200)
  closings[0]!()
  expect([closings.length, onDismiss.mock.calls.length]).toEqual([2, 0])
  now.mockReturnValue(1000)
  closings[1]!()
  expect([closings.length, onDismiss.mock.calls.length]).toEqual([2, 1])
})

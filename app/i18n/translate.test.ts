import { I18nManager } from "react-native"

/** The application as it starts on a phone with these languages and this earlier choice. */
const start = async (deviceLanguages: string[], stored?: string) => {
  jest.resetModules()
  jest.doMock("expo-localization", () => ({
    getLocales: () => deviceLanguages.map((languageCode) => ({ languageCode })),
  }))
  const { storage } = jest.requireActual<typeof import("../platform/storage")>("../platform/storage")
  if (stored) await storage.write("localLang", stored)
  const forceRTL = jest.spyOn(
    jest.requireActual<typeof import("react-native")>("react-native").I18nManager,
    "forceRTL",
  )
  const restartApp = jest.fn(async () => {})
  jest.doMock("../platform/restart", () => ({ restartApp }))
  const i18n = jest.requireActual<typeof import(".")>(".")
  await i18n.languageChosen
  return { ...i18n, storage, forceRTL, restartApp }
}

test.each([
  { title: "the phone's language", device: ["fr", "ar", "en"], yes: "نعم", isRTL: true },
  { title: "English for a phone that knows neither", device: ["fr"], yes: "Yes", isRTL: false },
  { title: "the person's choice before the phone's", device: ["ar"], stored: "en", yes: "Yes", isRTL: false },
])("starts in $title", async ({ device, stored, yes, isRTL }) => {
  const { translate, forceRTL } = await start(device, stored)
  expect(translate("common.yes")).toBe(yes)
  expect(forceRTL).toHaveBeenLastCalledWith(isRTL)
})

test("a new language changes texts at once, and the direction with the next start", async () => {
  const { translate, setLocaleLang, isRTL, storage, forceRTL } = await start(["en"])
  expect(await setLocaleLang("ar")).toBe(true)
  expect(translate("common.yes")).toBe("نعم")
  expect(await storage.read("localLang")).toBe("ar")
  expect(forceRTL).toHaveBeenLastCalledWith(true)
  expect(isRTL()).toBe(I18nManager.isRTL)
})

test("a first start on an Arabic phone, laid out for English, is followed by one other", async () => {
  const { directionSettled, restartApp } = await start(["ar"])
  jest.useFakeTimers()
  const first = directionSettled()
  await jest.runAllTimersAsync()
  jest.useRealTimers()
  await Promise.all([first, directionSettled()])
  expect(restartApp).toHaveBeenCalledTimes(1)

  const english = await start(["en"])
  await english.directionSettled()
  expect(english.restartApp).not.toHaveBeenCalled()
})

test("a language that can't be stored is not taken over", async () => {
  const { translate, setLocaleLang, storage, forceRTL } = await start(["ar"])
  forceRTL.mockClear()
  jest.spyOn(storage, "write").mockRejectedValue(new Error("full"))
  expect(await setLocaleLang("ar")).toBe(false)
  expect(translate("common.yes")).toBe("Yes")
  expect(forceRTL).not.toHaveBeenCalled()
})

test("where nobody can read what was chosen, the layout stays as it was", async () => {
  const read = () => Promise.reject(new Error("locked"))
  jest.doMock("../platform/storage", () => ({ storage: { read } }))
  const { forceRTL } = await start(["en"])
  jest.dontMock("../platform/storage")
  expect(forceRTL).not.toHaveBeenCalled()
})

test("finds a text for whatever it is asked", async () => {
  const { translate } = await start(["ar"])
  expect(translate("")).toBeNull()
  expect(translate("common.good")).toBe("Good")
  expect(translate("SalesScreen.salesActivity.transfers.title")).toBe("نقل البضاعة")
  expect(translate("salesOrderCartScreen.Discount(%)")).toBe("الخصم (٪)")
  expect(translate("retailExcution.deleteImage", { index: 2 })).toBe("هل تريد حذف الصورة رقم 2؟")
  expect(translate("clientDetails.chain", { defaultValue: "chain" })).toBe("السلسلة")
  expect(translate("clientDetails.{{index}} A.B", { defaultValue: "{{index}} A.B" })).toBe("{{index}} A.B")
})

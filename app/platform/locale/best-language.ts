import { getLocales } from "expo-localization"

export const bestLanguage = <Language extends string>(offered: readonly Language[]) =>
  getLocales()
    .map(({ languageCode }) => offered.find((language) => language === languageCode))
    .find((language) => language !== undefined)

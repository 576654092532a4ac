const key = "isRTL"

/** The direction chosen for this start; before any choice, that of the browser's language, as on a phone. */
export const readDirection = () =>
  (localStorage.getItem(key) ?? `${navigator.language.startsWith("ar")}`) === "true"

export const writeDirection = (isRTL: boolean) => localStorage.setItem(key, `${isRTL}`)

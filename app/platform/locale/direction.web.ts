const key = "isRTL"

/** What was chosen for this start; before any choice, the direction of the browser's language, as on a phone. */
export const readDirection = () =>
  (localStorage.getItem(key) ?? `${navigator.language.startsWith("ar")}`) === "true"

export const writeDirection = (isRTL: boolean) => localStorage.setItem(key, `${isRTL}`)

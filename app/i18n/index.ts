export { type CountedTx, counted } from "./counted"
export {
  changeApplicationLanguaguage,
  directionSettled,
  getLocalLang,
  isRTL,
  languageChosen,
  setLocaleLang,
} from "./language"
export { labelled, type TxKey, type TxValues, translate, translateWithVars } from "./translate"

export {
  changeApplicationLanguaguage,
  directionSettled,
  getChosenLanguage,
  getLocalLang,
  isRTL,
  languageChosen,
  setLocaleLang,
} from "./language"
export { type TxKey, type TxValues, translate, translateWithVars } from "./translate"

import { currentLanguage } from "./language"
import { type TxKey, translate } from "./translate"

/** The Arabic words for 1, 2, 3 to 10, 11 to 99, and 100. Above 100, the last two digits decide. */
const arabicNouns = {
  "searchScreen.clients": ["عميل واحد", "عميلان", "عملاء", "عميلًا", "عميل"],
  "SalesTransferScreen.items": ["صنف واحد", "صنفان", "أصناف", "صنفًا", "صنف"],
  "ClientInvoiceDetailsScreen.invoiceItems": [
    "صنف واحد في الفاتورة",
    "صنفان في الفاتورة",
    "أصناف في الفاتورة",
    "صنفًا في الفاتورة",
    "صنف في الفاتورة",
  ],
  "ClientInvoiceDetailsScreen.returnItems": [
    "صنف مرتجع واحد",
    "صنفان مرتجعان",
    "أصناف مرتجعة",
    "صنفًا مرتجعًا",
    "صنف مرتجع",
  ],
  // Counts the lines of an order, not the orders.
  "salesReprotScreen.salesOrder": ["صنف واحد", "صنفان", "أصناف", "صنفًا", "صنف"],
  "assets.assetTypes": ["نوع واحد", "نوعان", "أنواع", "نوعًا", "نوع"],
  "locationsTab.contacts": ["جهة اتصال واحدة", "جهتا اتصال", "جهات اتصال", "جهة اتصال", "جهة اتصال"],
  "workOrders.categories": ["فئة واحدة", "فئتان", "فئات", "فئة", "فئة"],
  "workOrders.forms": ["نموذج واحد", "نموذجان", "نماذج", "نموذجًا", "نموذج"],
  "workOrders.reps": ["مندوب واحد", "مندوبان", "مندوبين", "مندوبًا", "مندوب"],
} as const satisfies Partial<Record<TxKey, readonly string[]>>

export type CountedTx = keyof typeof arabicNouns
type CountedOptions = {
  /** The English text for exactly one, where it has its own. */
  oneTx?: TxKey
  /** What stands between the number and the text. */
  gap?: string
}

/** How many there are, as "3 Clients". Not every phone's JavaScript has `Intl.PluralRules`. */
export const counted = (count: number, tx: CountedTx, { oneTx = tx, gap = " " }: CountedOptions = {}) => {
  if (currentLanguage() !== "ar") return `${count}${gap}${translate(count === 1 ? oneTx : tx)}`
  const [one, two, few, many, hundreds] = arabicNouns[tx]
  if (count === 1) return one
  if (count === 2) return two
  const rest = count % 100
  return `${count}${gap}${rest < 3 ? hundreds : rest <= 10 ? few : many}`
}

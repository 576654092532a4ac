type Flag = boolean | null | undefined
type Text = string | null | undefined

/** The back office keeps one document for each group of settings. */
export type CompanySettingsDocument = {
  _id: string
  sales?: {
    currency?: Text
    tax_number?: string | number | null
    hide_line_item_tax?: Flag
    show_total_in_words?: Flag
    line_total_key?: Text
    logo?: Text
    name_on_invoice?: Text
    invoice_footer?: Text
  } | null
  promotions?: { promotions_enabled?: Flag } | null
  live_location?: { active?: Flag; from?: string | number | null; to?: string | number | null } | null
  geofencing?: {
    visit_strict?: Flag
    visit_start?: Flag
    visit_end?: Flag
    radius?: number | string | null
  } | null
  visit?: { _id?: string; manual_product_line_selection?: Flag } | null
}

/** Each group comes from the last document that has it; a group that no document has is absent. */
export function companySettings(documents: readonly CompanySettingsDocument[]) {
  const sales = documents.findLast(hasSales)
  const liveLocation = documents.findLast((document) => document.live_location)?.live_location
  const geofencing = documents.findLast((document) => document.geofencing)?.geofencing
  const visit = documents.findLast((document) => document.visit)?.visit

  return {
    salesSettings: sales && salesSettings(sales),
    liveLocation: liveLocation && {
      id: "liveLocation",
      isLiveLocationEnabled: liveLocation.active || false,
      from: String(liveLocation.from || 0),
      to: String(liveLocation.to || 0),
    },
    geofencing: geofencing && {
      id: "geofencing",
      isGeofencingEnabled: geofencing.visit_strict,
      isGoefencingEnabledInStartVisit: geofencing.visit_start,
      isGoefencingEnabledInEndVisit: geofencing.visit_end,
      radius: wholeNumber(geofencing.radius),
    },
    visit: {
      _id: visit?._id ?? "visit",
      manual_product_line_selection: visit?.manual_product_line_selection ?? false,
    },
  }
}

type SalesDocument = CompanySettingsDocument & { sales: NonNullable<CompanySettingsDocument["sales"]> }

const hasSales = (document: CompanySettingsDocument): document is SalesDocument => Boolean(document.sales)

const salesSettings = ({ _id, sales, promotions }: SalesDocument) => ({
  _id,
  currency: sales.currency || "JOD",
  tax_number: String(sales.tax_number || 0),
  hide_line_item_tax: sales.hide_line_item_tax || false,
  show_total_in_words: sales.show_total_in_words || false,
  line_total_key: sales.line_total_key || "line_total",
  logo: sales.logo || "",
  name_on_invoice: sales.name_on_invoice || "",
  invoice_footer: sales.invoice_footer || "",
  isPromotion: promotions?.promotions_enabled || false,
  createdAt: "",
  updatedAt: "",
})

/** Nothing for a text that isn't a number: the stored value then stays. */
function wholeNumber(value: number | string | null | undefined) {
  const number = Number.parseInt(String(value), 10)
  return Number.isNaN(number) ? undefined : number
}

/** Amounts are whole thousandths of the currency unit, and lists stand in the back office's order. */
type Sales = { readonly totalPrice: number }
export type DaySales = Sales & { readonly issue_date: string; readonly clients: number }
export type PartSales = Sales & { readonly name: string; readonly clients: number }
export type ProductSales = Sales & { readonly product_name: string }
export type VariantSales = ProductSales & { readonly variant_name: string; readonly qty: number }
export type InvoicesSummary = Readonly<
  Partial<Record<"Total Sales" | "Clients Sold" | "Variants Sold" | "Invoices" | "Returns", number>>
>

type Totalled = { data: VariantSales[]; absoluteTotal: number; absoluteQty: number }

/** What is asked for each chart, and which properties of the store hold the answer. */
export const charts = {
  invoicesSummary: { pageSize: "20", read: (invoicesSummary: InvoicesSummary) => ({ invoicesSummary }) },
  issueDateSummary: { pageSize: "", read: (issueDateSummary: DaySales[]) => ({ issueDateSummary }) },
  salesByCategory: { pageSize: "20", read: (salesByCategory: PartSales[]) => ({ salesByCategory }) },
  topProducts: { pageSize: "20", read: (topProducts: ProductSales[]) => ({ topProducts }) },
  productRepSales: {
    pageSize: "",
    read: ({ data, absoluteTotal, absoluteQty }: Totalled) => ({
      productRepSales: data,
      productSalesTotal: absoluteTotal,
      productSalesQty: absoluteQty,
    }),
  },
  topClientsSold: { pageSize: "20", read: (topClientsSold: PartSales[]) => ({ topClientsSold }) },
  achievingReps: { pageSize: "5", read: (achievingReps: PartSales[]) => ({ achievingReps }) },
} as const
export type Chart = keyof typeof charts

/** What the charts screen shows. */
export const shownCharts = [
  "invoicesSummary",
  "issueDateSummary",
  "salesByCategory",
  "topProducts",
  "productRepSales",
] as const satisfies Chart[]

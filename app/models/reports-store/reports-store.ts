import { applySnapshot, types } from "mobx-state-tree"
import { UserHelper } from "../../helpers/user-helper"
import type { EndOfDayReport } from "../../services/api/calls/reports"
import { dayText } from "../../utils/dates"
import { latestQuestion } from "../../utils/latest-question"
import { isolated } from "../../utils/text"
import { setters } from "../extensions/setters"
import { storeModel } from "../store-model"
import {
  type Chart,
  charts,
  type DaySales,
  type InvoicesSummary,
  type PartSales,
  type ProductSales,
  shownCharts,
  type VariantSales,
} from "./charts"
import { breakdowns, periods } from "./periods"

export type EndOfDayFinancial = NonNullable<EndOfDayReport["financial"]>
/** One variant in one warehouse. */
export type InventoryRow = Readonly<
  Record<"openQty" | "transfer" | "sales" | "returns" | "adjustment" | "endQty", number> & {
    warehouse: string
    product: string
  }
>
const inventoryRows = (inventory: EndOfDayReport["inventory"] = {}): InventoryRow[] =>
  Object.values(inventory).flatMap(({ warehouse_name: warehouse, inventory: lines }) =>
    lines.map(({ productname, variantName, openQty, transfer, sales, returns, adjustment, endQty }) => ({
      warehouse,
      product: `${productname} - ${isolated(variantName)}`,
      ...{ openQty, transfer, sales, returns, adjustment, endQty },
    })),
  )

/** The day on which the application started. Another day may have begun since. */
const firstDay = types.optional(types.string, dayText())

/** The representative's own sales of a period, and the cash and stock of one day. Nothing of it is stored. */
export const ReportsModel = storeModel("ReportsStore")
  .props({
    currency: "JOD",
    identifier: 0,
    namespace: "",
    salesComment: "",
    repId: "",
    repWareHouseId: "",
    repName: "",
    issueDateSummary: types.frozen<readonly DaySales[]>([]),
    salesByCategory: types.frozen<readonly PartSales[]>([]),
    productRepSales: types.frozen<readonly VariantSales[]>([]),
    topClientsSold: types.frozen<readonly PartSales[]>([]),
    achievingReps: types.frozen<readonly PartSales[]>([]),
    invoicesSummary: types.frozen<InvoicesSummary>({}),
    durationState: "Today",
    categoryType: "category",
    categoryTypeStatus: "Category",
    durationFrom: firstDay,
    durationTo: firstDay,
    topProducts: types.frozen<readonly ProductSales[]>([]),
    /** The sales of all products in the period, in thousandths of the currency unit. */
    productSalesTotal: 0,
    productSalesQty: 0,

    /** There is a report for the day. */
    EndOfDayStatus: false,
    /** Which day was reported last, as YYYY-MM-DD. */
    endOfDayDate: "",
    endOfDayFinancial: types.frozen<EndOfDayFinancial>({}),
    endOfDayInventory: types.frozen<readonly InventoryRow[]>([]),
  })
  .actions((self) => ({
    ...setters(self, {
      updateCurrency: "currency",
      updateSalesComment: "salesComment",
      updateRepIdentifier: "identifier",
      updateRepName: "repName",
      updateRepId: "repId",
      updateAssignedWarehouse: "repWareHouseId",
      updateNameSapce: "namespace",
      setEndOfDayStatus: "EndOfDayStatus",
      updateIssueDateSummary: "issueDateSummary",
      updateSalesByCategory: "salesByCategory",
      updateProductRepSales: "productRepSales",
      updateTopClientsSold: "topClientsSold",
      updateAchievingReps: "achievingReps",
      updateInvoicesSummary: "invoicesSummary",
      updateDurationState: "durationState",
      updateCategoryType: "categoryType",
      updateCategoryTypeStatus: "categoryTypeStatus",
      updateDurationTo: "durationTo",
      updateDurationFrom: "durationFrom",
      updateTopProducts: "topProducts",
      updateProductSalesTotal: "productSalesTotal",
      updateProductSalesQty: "productSalesQty",
      updateEndOfDayFinancial: "endOfDayFinancial",
      updateEndOfDayInventory: "endOfDayInventory",
    }),
    /** Several properties at once, so that no screen shows some of them without the others. */
    take(values: object) {
      Object.assign(self, values)
    },
  }))
  .actions((self) => {
    const heading = () => {
      const { durationState, durationFrom, durationTo, categoryType, categoryTypeStatus } = self
      return { durationState, durationFrom, durationTo, categoryType, categoryTypeStatus }
    }
    /** The period and the breakdown of the figures that are shown. */
    let shown: ReturnType<typeof heading> | undefined

    const choosePeriod = (index: number) => {
      const { name, days } = periods[index] ?? {}
      const [durationFrom, durationTo] = days?.() ?? ["", ""]
      self.take({ durationState: name ?? "", durationFrom, durationTo })
    }
    const chooseBreakdown = (index: number) => {
      const { key = "", label = "" } = breakdowns[index] ?? {}
      self.take({ categoryType: key, categoryTypeStatus: label })
    }

    const ask = async (chart: Chart): Promise<object> => {
      const { repId, durationFrom, durationTo, categoryType } = self
      // Without an id, the back office would answer with the sales of the whole company.
      if (!repId) throw new Error("rejected")
      const { pageSize, read } = charts[chart]
      const breakdown = chart === "salesByCategory" ? `&categoryType=${categoryType}` : ""
      const creators = `&creators=${repId}`
      const { api } = self.environment
      // The answer has the type that the `read` of its chart expects.
      return read(
        (await api.getChart(chart, pageSize, durationFrom, durationTo, creators, breakdown)) as never,
      )
    }

    /**
     * Fetches the charts one after the other and shows them together, so that figures never stand under the heading of
     * others. Drops the answers if the representative has chosen something else meanwhile. After a failure, the former
     * heading is back.
     */
    const load = async (...wanted: readonly Chart[]) => {
      const question = () => JSON.stringify([self.repId, heading()])
      const asked = question()
      try {
        const answers = {}
        for (const chart of wanted) {
          Object.assign(answers, await ask(chart))
          if (question() !== asked) return
        }
        self.take(answers)
        shown = heading()
      } catch (error) {
        if (question() !== asked) return
        self.take({ ...shown, status: "error" })
        throw error
      }
    }

    const endsOfDay = latestQuestion()
    return {
      resetStore() {
        shown = undefined
        endsOfDay.forget()
        applySnapshot(self, {})
      },

      async setupReportStore() {
        try {
          const user = await new UserHelper().getUser()
          self.take({
            identifier: user.identifier ?? 0,
            repId: user.user_id ?? "",
            repName: user.name ?? "",
            namespace: user.namespace ?? "",
            repWareHouseId: user.assigned_warehouse ?? "",
          })
        } catch {
          self.setStatus("error")
        }
      },

      getInvoicesSummary: () => load("invoicesSummary"),
      getIssueDateSummary: () => load("issueDateSummary"),
      getTopProducts: () => load("topProducts"),
      getTopClientsSold: () => load("topClientsSold"),
      getAchievingReps: () => load("achievingReps"),
      getProductRepSales: () => load("productRepSales"),
      /** Takes the index of a breakdown, by which the sales are split. */
      getSalesByCategory(index: number) {
        chooseBreakdown(index)
        return load("salesByCategory")
      },

      /** Loads all charts for the period at this index, split by category. */
      handelReportUpdateDuration(index: number) {
        choosePeriod(index)
        chooseBreakdown(0)
        return load(...shownCharts)
      },

      forgetEndOfDay: () => self.take({ endOfDayDate: "", EndOfDayStatus: false }),
      /** Takes a day as YYYY-MM-DD. The one that was asked for last is shown. */
      getEndOfDayReport(day: string) {
        const report = async () => {
          const { user_id } = await new UserHelper().getUser()
          if (!user_id) throw new Error("rejected")
          return self.environment.api.getEndOfDayReport(user_id, day)
        }
        return endsOfDay.ask(report(), ({ empty, financial, inventory }) =>
          self.take({
            endOfDayDate: day,
            EndOfDayStatus: !empty,
            ...(!empty && { endOfDayFinancial: financial, endOfDayInventory: inventoryRows(inventory) }),
          }),
        )
      },
    }
  })

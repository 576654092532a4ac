import { account } from "./account"
import { activities } from "./activities"
import { audits } from "./audits"
import { clients } from "./clients"
import { general } from "./general"
import { invoices } from "./invoices"
import { maintenance } from "./maintenance"
import { printing } from "./printing"
import { reports } from "./reports"
import { sales } from "./sales"
import { visits } from "./visits"

export const ar = {
  ...account,
  ...activities,
  ...audits,
  ...clients,
  ...general,
  ...invoices,
  ...maintenance,
  ...printing,
  ...reports,
  ...sales,
  ...visits,
}

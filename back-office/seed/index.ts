import { clientSeeds } from "./clients"
import { company } from "./company"
import { formSeeds } from "./forms"
import { maintenanceSeeds } from "./maintenance"
import { productSeeds } from "./products"
import { salesSeeds } from "./sales"
import { visitSeeds } from "./visits"

/** Every table of a company, with what it holds on the first day. A new table is a new name in one of these files. */
export const seeds = {
  ...company,
  ...clientSeeds,
  ...productSeeds,
  ...visitSeeds,
  ...formSeeds,
  ...salesSeeds,
  ...maintenanceSeeds,
}
export type Seeds = typeof seeds

import { clientSeeds } from "./clients"
import { company } from "./company"
import { formSeeds } from "./forms"
import { maintenanceSeeds } from "./maintenance"
import { productSeeds } from "./products"
import { salesSeeds } from "./sales"
import { visitSeeds } from "./visits"

/** Every table of a company with its first rows. To add a table, add a name in one of these files. */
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

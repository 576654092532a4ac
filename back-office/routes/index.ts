/*
 * Joins the route lists of the separate areas into one read-only array, with the control routes at
 * its head. The spreads keep the order inside a list, so moving a line moves that list's whole
 * block.
 */
import type { Route } from "../call"
import { control } from "../control"
import { accountRoutes } from "./account"
import { clientRoutes } from "./clients"
import { formRoutes } from "./forms"
import { maintenanceRoutes } from "./maintenance"
import { mediaRoutes } from "./media"
import { placeRoutes } from "./places"
import { planningRoutes } from "./planning"
import { reportRoutes } from "./reports"
import { salesRoutes } from "./sales"
import { visitRoutes } from "./visits"

export const routes: readonly Route[] = [
  ...control,
  ...accountRoutes,
  ...clientRoutes,
  ...visitRoutes,
  ...planningRoutes,
  ...formRoutes,
  ...salesRoutes,
  ...maintenanceRoutes,
  ...reportRoutes,
  ...mediaRoutes,
  ...placeRoutes,
]

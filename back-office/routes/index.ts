import type { Route } from "../call"
import { control } from "../control"
import { accountRoutes } from "./account"
import { clientRoutes } from "./clients"
import { mediaRoutes } from "./media"
import { planningRoutes } from "./planning"
import { visitRoutes } from "./visits"

export const routes: readonly Route[] = [
  ...control,
  ...accountRoutes,
  ...clientRoutes,
  ...visitRoutes,
  ...planningRoutes,
  ...mediaRoutes,
]

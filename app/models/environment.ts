import { Api } from "../services/api"

/** What the stores reach beyond themselves. There is one, as old as the root store. */
export class Environment {
  constructor(readonly api: Api) {}
}

export const createEnvironment = async () => {
  const api = new Api()
  await api.setup()
  return new Environment(api)
}

import { Api } from "../services/api"

/** What the stores need from outside, such as the back office. Created once, with the root store. */
export class Environment {
  constructor(readonly api: Api) {}
}

export const createEnvironment = async () => {
  const api = new Api()
  await api.setup()
  return new Environment(api)
}

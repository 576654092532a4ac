import { ChainModel, Client, ClientFields, SpecialityModel, Tag } from "../models/clients"
import { getGeneralApiProblem, type Problem } from "../problem"
import {
  badData,
  call,
  list,
  ok,
  type Page,
  type Progress,
  readEach,
  rethrowPlain,
  rethrowWrapped,
  serverMessage,
  throwKind,
  throwMessage,
  throwServerMessage,
} from "../runner"
import { CURRENT_USER_ID } from "../transport/addresses"

type Filter = Readonly<Record<string, unknown>>
/** Takes the clients of one page. The next page follows once this has finished. */
export type ClientPageHandler = (clients: Client[], isLastPage: boolean) => unknown

const pageOfRecords = ({ data, total_pages }: Page<object>) => ({ data, total_pages })

const getChannelClients = call({
  request: (search?: string) => ({
    path: "/client-channel",
    query: search ? { search } : { disabled: false },
  }),
  answer: pageOfRecords,
  onProblem: throwServerMessage,
  onError: rethrowWrapped,
})

const changeClient = call({
  request: (clientId: string, client: object) => ({
    method: "put",
    path: `/client/${clientId}`,
    body: client,
  }),
  onProblem: throwServerMessage,
})

/** The clients, and the lists that the client form offers. */
export const clientCalls = {
  /**
   * The representative's clients: all, or those changed since the mark. With `takePage`, they are passed on
   * page by page. `isComplete` is false when a later page failed: then the mark must stay where it is.
   */
  getClients: list({
    request: (
      userId?: string | null,
      updatedSince?: string | null,
      progress?: Progress,
      takePage?: ClientPageHandler,
    ) => ({
      path: "/client",
      query: {
        ...(updatedSince && { from_updatedAt: updatedSince, exact_time: true }),
        page: 1,
        per_page: 100,
        user: userId,
        withProductLines: true,
        populatedKeys: ["reps", "tags", "job_category", "msl", "paymentTerm", "speciality"],
      },
      timeout: 1_200_000,
      laterTimeout: 12_000,
      progress,
      takePage,
    }),
    item: (client: object) => Client.from(client),
    answer: (clients) => ok({ clients, isComplete: true }),
    // A network failure of some seconds must not lose all the pages that were already received.
    attemptsPerPage: 5,
    onProblem: (response): Problem | { kind: "ok"; clients: Client[]; isComplete: boolean } =>
      getGeneralApiProblem(response),
    onLaterProblem: (_response, clients) => ok({ clients, isComplete: false }),
    onError: rethrowPlain,
  }),

  getClientById: call({
    request: (clientId: string) => ({
      path: `/client/${clientId}`,
      query: { populatedKeys: ["channel", "chain", "speciality", "paymentTerm", "customFields"] },
    }),
    answer: (client: object) => ok({ client: Client.fromDetails(client) }),
    onError: badData,
  }),

  getDeletedClients: list({
    request: (updatedAt?: string) => ({
      path: `/client?disabled=true&assigned_to=${CURRENT_USER_ID}`,
      query: { updatedAt, page: 1, per_page: 50 },
      timeout: 120_000,
      laterTimeout: 12_000,
    }),
    item: ({ _id }: { _id: string }) => _id,
    answer: (deletedClients) => ok({ deletedClients }),
    onLaterProblem: throwMessage("error in response getDeletedClients page"),
  }),

  getTags: list({
    request: (progress?: Progress, filter: Filter = { disabled: false }) => ({
      path: "/tag",
      query: { per_page: 20, page: 1, ...filter },
      timeout: 120_000,
      progress,
    }),
    item: (tag: object) => Tag.from(tag),
    answer: (tags) => ok({ tags }),
    onProblem: throwMessage("error in geting tags", serverMessage),
  }),

  getClientSpecialities: list({
    request: () => ({ path: "/speciality", query: { disabled: false, per_page: 200 }, timeout: 120_000 }),
    item: (speciality: object) => SpecialityModel.from(speciality),
    answer: (specialities) => ok({ specialities }),
    onProblem: throwKind,
    onError: rethrowWrapped,
  }),

  getChains: list({
    request: (representativeId: string) => ({
      path: "/client",
      query: {
        assigned_to: JSON.stringify([representativeId]),
        isChain: true,
        disabled: false,
        per_page: 200,
      },
      timeout: 120_000,
    }),
    item: (chain: object) => ChainModel.from(chain),
    answer: (chains) => ok({ chains }),
    onProblem: throwKind,
    onLaterProblem: throwMessage("error in response get chains"),
    onError: rethrowWrapped,
  }),

  getClientChannels: list({
    request: () => ({ path: "/client-channel", query: { disabled: false }, timeout: 120_000 }),
    item: ({ _id, local_name, name }: { _id: string; local_name: string; name: string }) => ({
      _id,
      localName: local_name,
      name,
    }),
    onProblem: throwKind,
    onError: rethrowWrapped,
  }),

  getAllCustomFields: call({
    request: (module: string) => ({
      path: "/customfields",
      query: {
        disabled: false,
        per_page: 100,
        with_custom_list_sources: true,
        populatedKeys: "custom_list",
        module,
      },
      timeout: 120_000,
    }),
    answer: ({ data }: { data: ClientFields[] }) =>
      readEach(data, (definition) => new ClientFields(definition)),
    onProblem: throwKind,
    onError: rethrowWrapped,
  }),

  getChainClients: call({
    request: (search?: string) => ({
      path: "/client",
      query: { isChain: true, search: search || undefined },
    }),
    answer: pageOfRecords,
    onProblem: throwServerMessage,
    onError: rethrowWrapped,
  }),

  getChannelClients,

  getCustomFields: call({
    request: () => ({ path: "/customfields", query: { per_page: 100 } }),
    answer: pageOfRecords,
    onProblem: throwServerMessage,
    onError: rethrowWrapped,
  }),

  addNewClient: call({
    request: (client: object) => ({ method: "post", path: "/client", body: client }),
    answer: ({ client }: { client: unknown }) => ok({ addedClientId: client }),
    onError: badData,
  }),

  addClient: call({
    request: (client: object) => ({ method: "post", path: "/client", body: client, timeout: 20_000 }),
    answer: (body: object) => body,
    onProblem: throwServerMessage,
    onError: rethrowWrapped,
  }),

  editClient: call({
    request: (clientId: string) => ({ path: `/client/${clientId}` }),
    answer: (body: object) => body,
    onProblem: throwServerMessage,
    onError: rethrowWrapped,
  }),

  updateClient: changeClient,
  updateSelectedClient: changeClient,
}

import { searchedTexts } from "../database/engine/indexes"
import type { QueryArgument, QueryArguments, RecordOf } from "../database/engine/types"
import { database, TagCollection } from "../database/records"
import { turns } from "../platform/background-task"
import type { Coordinates } from "../platform/location/types"
import { ifInsideGeofencing } from "../utils/location"
import { containing } from "../utils/text"
import { attempt } from "./attempt"
import { type ClientRow, inRows, positionOf } from "./clients-helper"
import { PlansHelper } from "./plans-helper"

export const pageSize = 50
const inShort = ["client_id", "name", "distance"] as const

/** A client as a point on a map. */
export type ClientPoint = ReturnType<typeof pointOf>
type TagFilter = { readonly _id: string; readonly type: string }

const idsOf = (items: readonly { readonly _id: string }[]) => items.map(({ _id }) => _id)

type Place = Pick<
  RecordOf<"Client">,
  "client_id" | "name" | "comment" | "distance" | "latitude" | "longitude"
>
const pointOf = ({ client_id, name, comment, distance, latitude, longitude }: Place) => ({
  type: "Feature" as const,
  id: client_id,
  properties: { name, comment, icon: "pin", distance },
  geometry: { type: "Point" as const, coordinates: [longitude ?? 0, latitude ?? 0] },
})

/** Clients with a date of their last change in the back office. */
const updated = "disabled != true AND updated_at > ''"

/** Finds clients on the phone. The lists for representatives leave out disabled clients. */
export class ClientQueries {
  /**
   * A client needs one of the client tags, one of the area tags and one of the specialities, where any are
   * given. With any of these filters, the text is searched only in names.
   */
  async searchClients(
    text: string,
    tags: readonly TagFilter[] = [],
    specialities: readonly { readonly _id: string }[] = [],
    all = true,
    page = 1,
    /** The first page to read. If it is smaller than `page`, several pages are read at once. */
    firstPage = page,
    /** The fields in which the text is looked for. */
    fields: readonly string[] = tags.length || specialities.length ? ["name"] : (searchedTexts.Client ?? []),
  ) {
    const isNearBy = await new PlansHelper().getNearBy()
    const values: QueryArgument[] = []
    const bound = (value: QueryArgument) => `$${values.push(value) - 1}`
    const conditions = ["disabled != true"]
    if (text) {
      const pattern = bound(`*${text}*`)
      conditions.push(`(${fields.map((field) => `${field} LIKE[c] ${pattern}`).join(" OR ")})`)
    }
    const hasOneOf = (field: string, ids: string[]) =>
      ids.length && conditions.push(`ANY ${field}._id IN ${bound(ids)}`)
    hasOneOf("tags", idsOf(tags.filter(({ type }) => type === "client")))
    hasOneOf("specialities", idsOf(specialities))
    hasOneOf("tags", idsOf(tags.filter(({ type }) => type === "area")))

    const query = `${conditions.join(" AND ")}${isNearBy ? " SORT(distance ASC)" : ""}`
    const found = database().select("Client", inRows, query, ...values)
    if (all) return { clients: found.slice(), count: found.length, totalPages: found.length }
    return {
      clients: found.slice((firstPage - 1) * pageSize, page * pageSize),
      // Counted only when it is read: a list that loads one more page doesn't need it.
      get count() {
        return found.length
      },
      get totalPages() {
        return Math.ceil(this.count / pageSize)
      },
    }
  }

  /** The clients that were changed last, or the nearest ones in near-by mode. */
  async getRecentlyAddedClients(): Promise<ClientRow[]> {
    const order = (await new PlansHelper().getNearBy()) ? "distance ASC" : "updated_at DESC"
    return database().select("Client", inRows, `${updated} SORT(${order}) LIMIT(50)`).slice()
  }

  getClientRow(clientId: string): ClientRow | undefined {
    return database().select("Client", inRows, "client_id == $0", clientId).slice()[0]
  }

  getIdsOfClientsNamed(name: string) {
    return database()
      .select("Client", ["client_id"], "name == $0", name)
      .map(({ client_id }) => client_id)
  }

  /** Of several clients with this name, the one that was created last. */
  getNewestClientNamed(name: string, others: readonly string[] = []): ClientRow | undefined {
    const query = "name == $0 AND NOT client_id IN $1 SORT(created_at DESC) LIMIT(1)"
    return database().select("Client", inRows, query, name, others).slice()[0]
  }

  /** The oldest changes first, or the nearest clients in near-by mode. */
  async getClients(limited = false) {
    const order = (await new PlansHelper().getNearBy()) ? "distance ASC" : "updated_at ASC"
    return database()
      .select("Client", inShort, `${updated} SORT(${order})`)
      .slice(0, limited ? 20 : undefined)
  }

  /** Values from outside are never part of the query: write "$0", "$1" … there and pass them as `values`. */
  async getClientsFromRealm(query: string, values: QueryArguments = []) {
    return database()
      .select("Client", inShort, query, ...values)
      .slice()
  }

  /** The clients within the radius in metres, nearest first. */
  getNearByClients(radius: number, limit: number, center: Coordinates) {
    return attempt(() => {
      // A degree of latitude is a little over 110 km: clients further north or south needn't be measured.
      const degrees = (radius + 1) / 110_000
      const around = [center.latitude - degrees, center.latitude + degrees]
      return database()
        .select(
          "Client",
          ["client_id", "name", "latitude", "longitude", "client_code", "location_verified"],
          "disabled != true AND latitude >= $0 AND latitude <= $1",
          ...around,
        )
        .slice()
        .flatMap(({ client_code: clientCode, ...client }) => {
          const { isInsideGeofencing, distance } = ifInsideGeofencing(positionOf(client), center, radius)
          return isInsideGeofencing ? { ...client, clientCode, distance } : []
        })
        .sort((one, other) => one.distance - other.distance)
        .slice(0, limit)
    }, [])
  }

  /**
   * With tags, only clients that have at least one of them. There can be thousands, so the work makes pauses
   * in which the screen can react.
   */
  async getClientsOnMap(tags: readonly { readonly _id: string }[]): Promise<ClientPoint[]> {
    const fields = ["client_id", "name", "comment", "distance", "latitude", "longitude"] as const
    const carriers = tags.length ? " AND ANY tags._id IN $0" : ""
    // Clients without a known position are stored at 0, 0.
    const query = `disabled != true AND (latitude != 0 OR longitude != 0)${carriers}`
    const found = database().select("Client", fields, query, idsOf(tags))
    const points: ClientPoint[] = []
    const turn = turns()
    for (const client of found) {
      points.push(pointOf(client))
      if (turn.isOver()) await turn.next()
    }
    return points
  }

  /** Calls the listener once, after the next change of any client. */
  onNextChange(listener: () => void) {
    const stop = database().onChange("Client", () => {
      stop()
      listener()
    })
  }

  /** Calls the listener whenever clients are stored that weren't on the phone before. */
  onNewClients(listener: () => void) {
    return database().onChange("Client", ({ insertions }) => {
      if (insertions.length > 0) listener()
    })
  }

  /** For admins, who can also filter by disabled clients. */
  getClientsForAdminFilter(limit = 0) {
    return attempt(
      () =>
        database()
          .select("Client", inShort)
          .slice(0, limit || undefined),
      [],
    )
  }

  searchClientsForAdminFilter(limit = 0, text = "") {
    return attempt(
      () =>
        database()
          .select("Client", ["client_id", "name"], ...containing(text, "name"))
          .slice(0, limit || undefined),
      [],
    )
  }

  _convertRelmTagsListToJSArray(tags: readonly RecordOf<"Tag">[]) {
    try {
      return tags.map((tag) => new TagCollection(tag))
    } catch {
      return undefined
    }
  }
}

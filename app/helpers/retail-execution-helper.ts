import { plainCopy } from "../database/engine/records"
import type { Database, RecordOf, ValuesOf } from "../database/engine/types"
import { recordIds } from "../database/record-ids"
import { database, written } from "../database/records"
import { wholeRecords } from "../database/records/received"
import { missing } from "../utils/missing"
import {
  type Entry,
  type EntryDefinition,
  freshEntry,
  listIn,
  newPhotosOf,
  type Preset,
  setPresetsInFields,
} from "./retail-execution-entries"

/** The pulled list of templates. There is only one, whose key is the client for whom it was pulled. */
const pulled = () => database().select("RetailExecutions", ["id", "retailExecutions"]).at(0)
const nobody = "RETAIL_EXECUTIONS"

const listed = [
  "_id",
  "disabled",
  "name",
  "local_name",
  "description",
  "local_description",
  "require_all_source_elements",
] as const
export type TemplateSummary = Readonly<Pick<RecordOf<"RetailExecution">, (typeof listed)[number]>>

type StoredSource = RecordOf<"Sources">
/** A source with its answers, as the representative fills them in. */
export type OpenSource = Readonly<
  Pick<StoredSource, "_id" | "photo" | "source_id" | "source_name" | "source_local_name">
> & {
  /** Its place in the list. */
  readonly index: number
  readonly presets: readonly Preset[]
  readonly previous_results: readonly Readonly<RecordOf<"PreviousResult">>[]
  readonly values: readonly Entry[]
}
export type TemplateGroup = Readonly<RecordOf<"Groups">>

/** The sources of a template, of one of its groups, or all. */
type Which = { readonly templateId?: string; readonly groupId?: string }

const select = <Field extends keyof StoredSource>(
  db: Database,
  fields: readonly Field[],
  { templateId, groupId }: Which,
  ofAnswers?: readonly [test: string, text: string],
) => {
  const conditions = [["template_id ==", templateId], ["ANY groups ==", groupId], ofAnswers ?? []] as const
  const asked = conditions.flatMap(([test, value]) => (value === undefined ? [] : [{ test, value }]))
  const query = asked.map(({ test }, index) => `${test} $${index}`).join(" AND ") || "TRUEPREDICATE"
  return db.select("Sources", fields, `${query} SORT(index ASC)`, ...asked.map(({ value }) => value))
}

const answered = ["values !=", ""] as const
const marked = (mark: "done" | "draft") => ["values CONTAINS", `"${mark}":true`] as const
const isAny = (ofAnswers: readonly [string, string], templateId?: string, groupId?: string) =>
  select(database(), ["_id"], { templateId, groupId }, ofAnswers).length > 0

const photoIdsIn = (values: string | null) => {
  try {
    const entries = listIn(values) as readonly Entry[]
    return entries.flatMap(({ fields }) => fields.flatMap(newPhotosOf)).map(({ _id }) => _id)
  } catch {
    // Unreadable answers are deleted, too, and mustn't stop the deletion of the others.
    return []
  }
}

/** Deletes photos that weren't submitted. Submitted ones belong to their activity by now, and stay. */
const dropPhotos = (db: Database, templateId: string | null, ids: readonly string[]) => {
  if (ids.length > 0) db.deleteAll("UnsyncedMedia", "module_media_id == $0 AND _id IN $1", templateId, ids)
}

/** The current answers, by source. */
export const answersIn = (db: Database) =>
  new Map(select(db, ["_id", "values"], {}, answered).map(({ _id, values }) => [_id, values]))

/**
 * Deletes answers with their photos that weren't submitted, as part of a transaction. With `named`, deletes
 * only those answers: what was changed since stays.
 */
export const emptyAnswers = (db: Database, which: Which = {}, named?: ReturnType<typeof answersIn>) => {
  const filled = select(db, ["_id", "template_id", "values"], which, answered).toArray()
  for (const { _id, template_id, values } of filled) {
    if (named && named.get(_id) !== values) continue
    dropPhotos(db, template_id, photoIdsIn(values))
    db.save("Sources", { _id, values: "" })
  }
}

/**
 * The part of a source that comes from the back office, to be compared. Previous results have no ids there,
 * so theirs are left out.
 */
const contentOf = ({ _id, values, previous_results, ...source }: StoredSource) =>
  JSON.stringify([source, previous_results.map(({ field, result, time }) => [field, result, time])])

const idsOf = (records: readonly { readonly _id: string }[]) => records.map(({ _id }) => _id)

/**
 * Stores new and changed sources. A source that the phone has already keeps its id and its answers. Returns
 * for each template the links to its sources.
 */
const storeSources = (db: Database, templates: readonly RecordOf<"RetailExecution">[]) => {
  const nameOf = ({ template_id, source_id }: StoredSource) => `${template_id} ${source_id}`
  const stored = db.list("Sources").slice()
  const known = new Map(stored.map((source) => [nameOf(source), source]))
  const outdated: StoredSource[] = []
  const changed: StoredSource[] = []
  const links = templates.map(({ sources }) =>
    sources.map((source) => {
      const before = known.get(nameOf(source))
      known.delete(nameOf(source))
      if (before && contentOf(before) === contentOf(source)) return { _id: before._id }
      if (before) outdated.push(before)
      changed.push(before ? { ...source, _id: before._id, values: before.values } : source)
      return { _id: before?._id ?? source._id }
    }),
  )
  const kept = new Set(idsOf(links.flat()))
  // A source with answers stays until they are submitted, or until the visit ends.
  const gone = stored.filter(({ _id, values }) => !kept.has(_id) && !values)
  const parts = [...outdated, ...gone]
  if (parts.length > 0) {
    db.deleteAll("Preset", "_id IN $0", idsOf(parts.flatMap(({ presets }) => presets)))
    db.deleteAll("PreviousResult", "_id IN $0", idsOf(parts.flatMap((source) => source.previous_results)))
    db.deleteAll("Sources", "_id IN $0", idsOf(gone))
  }
  db.saveAll("Sources", changed)
  return links
}

const definitionFields = [...listed, "entries", "groups"] as const
const definitionOf = (template: Pick<RecordOf<"RetailExecution">, (typeof definitionFields)[number]>) =>
  JSON.stringify(definitionFields.map((field) => template[field]))

type Pulled = {
  /** The id of the client for whom the templates were pulled. */
  client?: string
  /** The text of the back office's answer. If the stored templates have the same one, nothing has changed. */
  text?: string
  /**
   * The answers to delete, if the representative wants to begin again. Those entered after that choice stay.
   */
  unwanted?: ReturnType<typeof answersIn>
}

/** The retail-execution templates with their answers. Holds no state: make one where you need it. */
export class RetailExecutionHelper {
  /** Replaces all templates on the phone by these. */
  async insertOrUpdateRetailExecution(
    received: readonly ValuesOf<"RetailExecution">[],
    { client = nobody, text, unwanted }: Pulled = {},
  ) {
    await written((db) => {
      if (unwanted) emptyAnswers(db, {}, unwanted)
      if (text && db.select("RetailExecutions", ["id"], "received == $0", text).length > 0) {
        db.updateAll("RetailExecutions", { id: client }, "id != $0", client)
        return
      }
      const templates = wholeRecords("RetailExecution", received)
      const offered = new Set<unknown>(idsOf(templates))
      const filled = select(db, ["template_id"], {}, answered).toArray()
      // Answers can only be submitted with their template: keep the old templates until a pull after that.
      if (filled.some(({ template_id }) => !offered.has(template_id))) return
      const links = storeSources(db, templates)
      const before = db.select("RetailExecution", definitionFields).map(definitionOf).sort()
      const isSame = `${before}` === `${templates.map(definitionOf).sort()}`
      if (!isSame) {
        // Templates share their groups and the options of their fields, so all are deleted together.
        for (const part of ["RetailExecution", "Entries", "Field", "SourcesList", "Groups"] as const)
          db.deleteAll(part)
      }
      db.deleteAll("RetailExecutions")
      db.save("RetailExecutions", {
        id: client,
        // Sources with answers may have stayed that this pull didn't bring: the next pull must compare again.
        received: isAny(answered) ? null : text,
        retailExecutions: templates.map(({ _id, ...template }, index) => ({
          ...(isSame ? {} : template),
          _id,
          sources: links[index],
        })),
      })
    })
    return true
  }

  async getRetailExecutionTemplates(): Promise<TemplateSummary[]> {
    const templates = pulled()?.retailExecutions ?? []
    const summaries = database().select("RetailExecution", listed).toArray()
    const summaryOf = new Map(summaries.map((summary) => [summary._id, summary]))
    return templates.flatMap(({ _id }) => summaryOf.get(_id) ?? [])
  }

  /**
   * Whether the template has fields and sources to fill in. If the client doesn't have this template, any
   * other template of the client may take its place.
   */
  async isAnythingAsked(templateId?: string | null) {
    const templates = pulled()?.retailExecutions ?? []
    const own = templates.filter(({ _id }) => _id === templateId)
    return (own.length > 0 ? own : templates).some(
      ({ entries, sources }) => sources.length > 0 && !!entries[0]?.fields.length,
    )
  }

  /** The summary of a template, if the phone has it. */
  async getSingleRetailExecutionTemplate(templateId: string): Promise<TemplateSummary | undefined> {
    return database().select("RetailExecution", listed, "_id == $0", templateId).at(0)
  }

  /** A template with its sources, or with those of one group. */
  async getTemplateSourcesGroupsAndEntry(templateId: string, groupId?: string) {
    const entries = this.definition(templateId)
    const isOfClient = this.isOfVisitedClient()
    const sources = select(database(), sourceFields, { templateId, groupId }).map(
      ({ values, presets, previous_results, ...source }, index): OpenSource => {
        const proposed = isOfClient
          ? presets.map((preset) => ({ ...plainCopy(preset), value: listIn(preset.value) }))
          : []
        const saved = values ? (listIn(values) as readonly Entry[]) : [freshEntry(entries)]
        return {
          ...source,
          index,
          presets: proposed,
          previous_results: isOfClient ? plainCopy(previous_results) : [],
          values: setPresetsInFields(saved, proposed),
        }
      },
    )
    return { sources, entries, groups: await this.getGroups(templateId) }
  }

  /** The groups of a template. One is done as soon as any of its sources holds an answer. */
  async getGroups(templateId: string): Promise<TemplateGroup[]> {
    const filled = select(database(), ["groups"], { templateId }, answered).toArray()
    const done = new Set(filled.flatMap((source) => source.groups))
    const groups = database().get("RetailExecution", templateId)?.groups ?? []
    return groups.map((group) => ({ ...plainCopy(group), done: done.has(group._id) }))
  }

  /** The answers as they are stored, for a submit. */
  async getTemplate(templateId: string, groupId?: string) {
    const template = await this.getSingleRetailExecutionTemplate(templateId)
    if (!template) throw missing(`template ${templateId}`)
    const fields = ["_id", "source_id", "source_name", "values"] as const
    return {
      sources: select(database(), fields, { templateId, groupId }).toArray(),
      require_all_source_elements: template.require_all_source_elements,
    }
  }

  /**
   * Stores the answers of a source, and the new photos in them. Photos that were removed from the answers are
   * deleted. Returns the answers as they are stored.
   *
   * If a pull has deleted the source while the representative was answering, it is stored again as `opened`.
   */
  async updateSourceRetailExecutionFieldValues(
    sourceId: string,
    given: readonly Entry[],
    opened?: Pick<OpenSource, "index" | "photo" | "source_id" | "source_name" | "source_local_name"> & {
      readonly template_id: string
      readonly groups: readonly string[]
    },
  ) {
    const photos = given.flatMap(({ fields }) => fields.flatMap(newPhotosOf))
    const entries = given.map((entry) => ({
      ...entry,
      fields: entry.fields.map((field) => {
        const taken = newPhotosOf(field)
        return taken.length > 0 ? { ...field, value: taken.map(({ _id }) => ({ _id })) } : field
      }),
    }))
    await written((db) => {
      const source = db.select("Sources", ["template_id", "values"], "_id == $0", sourceId).at(0)
      if (!source && !opened) throw missing(`source ${sourceId}`)
      const template_id = source?.template_id ?? opened?.template_id ?? null
      const kept = new Set(idsOf(photos))
      dropPhotos(
        db,
        template_id,
        photoIdsIn(source?.values ?? null).filter((_id) => !kept.has(_id)),
      )
      // A photo that comes with only its id is stored there already.
      const added = photos.filter((photo) => "uri" in photo)
      db.saveAll(
        "UnsyncedMedia",
        added.map((photo) => ({
          _id: photo._id,
          payload: JSON.stringify(photo),
          module_media_id: template_id ?? "",
          time: Date.now(),
        })),
      )
      const values = entries.length > 0 ? JSON.stringify(entries) : ""
      db.save("Sources", { ...(source ? {} : opened), _id: sourceId, values })
    })
    return entries
  }

  /** Empties the answers of a template, of one of its groups, or of all templates. */
  async resetRetailExecutionTemplate(templateId?: string, groupId?: string) {
    await written((db) => emptyAnswers(db, { templateId, groupId }))
    return true
  }

  /** Whether there are answers that weren't submitted. */
  async isTemplateSourcesReady(templateId?: string, groupId?: string) {
    return isAny(answered, templateId, groupId)
  }

  async isTemplateHaveDone(templateId?: string, groupId?: string) {
    return isAny(marked("done"), templateId, groupId)
  }

  async isTemplateSourcesHaveDraft(templateId?: string, groupId?: string) {
    return isAny(marked("draft"), templateId, groupId)
  }

  private definition(templateId: string): EntryDefinition {
    const definition = database().get("RetailExecution", templateId)?.entries[0]
    if (!definition) throw missing(`template ${templateId} with fields`)
    return plainCopy(definition)
  }

  /**
   * Whether the phone's templates were pulled for the visited client. Offline, the representative can visit
   * another client, to whom the proposals and previous results don't belong.
   */
  isOfVisitedClient() {
    const client = pulled()?.id
    const visited = database().get("Visit", recordIds.CURRENT_VISIT_ID)?.visit_client?.client_id
    return !visited || client === nobody || client === visited
  }
}

const sourceFields = [
  "_id",
  "photo",
  "source_id",
  "source_name",
  "source_local_name",
  "values",
  "presets",
  "previous_results",
] as const

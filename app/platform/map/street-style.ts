import type { StyleSpecification } from "@maplibre/maplibre-react-native"
import { env } from "../../env"
import { currentLanguage } from "../../i18n/language"
import { storage } from "../storage"

const key = "mapStyle"
const timeLimitMs = 20_000

/** Shows the names of places in one language, where the map has them in it. */
export const inLanguage = (style: StyleSpecification, language: string): StyleSpecification => ({
  ...style,
  layers: style.layers.map((layer) => {
    if (layer.type !== "symbol" || !/\bname/.test(JSON.stringify(layer.layout?.["text-field"]) ?? "")) {
      return layer
    }
    const names = [`name:${language}`, `name_${language}`, "name", "name_en"].map((name) => ["get", name])
    return { ...layer, layout: { ...layer.layout, "text-field": ["coalesce", ...names] as never } }
  }),
})

/** Puts the access token in place of "{token}". */
const withToken = (text: string) => text.replaceAll("{token}", encodeURIComponent(env.MAP_TOKEN))

/** The style is stored without the token, since a new version of the application can have another one. */
const readStyle = (text: string) => {
  const style: Partial<StyleSpecification> = JSON.parse(withToken(text))
  if (!style.sources || !Array.isArray(style.layers)) throw new Error("The map service sent no map style")
  return inLanguage(style as StyleSpecification, currentLanguage())
}

const today = () => new Date().toDateString()

const readStored = async () => {
  const { address, text, day } = JSON.parse((await storage.read(key)) ?? "{}")
  if (address !== env.MAP_STYLE_URL) throw new Error("No streets of this map service are stored")
  return { text, isOfToday: day === today() }
}

const request = async () => {
  const { isOfToday, text } = await readStored().catch(() => ({ isOfToday: false, text: "" }))
  // The style is large and hardly ever changes, so it isn't fetched at each start.
  if (isOfToday) return readStyle(text)
  const limit = new AbortController()
  const timer = setTimeout(() => limit.abort(), timeLimitMs)
  try {
    const answer = await fetch(withToken(env.MAP_STYLE_URL), { signal: limit.signal })
    if (!answer.ok) throw new Error(`The map service answered ${answer.status}`)
    const text = await answer.text()
    const style = readStyle(text)
    await storage.write(key, JSON.stringify({ address: env.MAP_STYLE_URL, text, day: today() }))
    return style
  } finally {
    clearTimeout(timer)
  }
}

let fetched: ReturnType<typeof request> | undefined

/** The streets from the map service, fetched at most once in a run. */
export const fetchStreets = () => {
  fetched ??= request().catch((error) => {
    fetched = undefined
    throw error
  })
  return fetched
}

/** The streets that were stored last, for use without a network. Fails when there are none. */
export const readStoredStreets = async () => readStyle((await readStored()).text)

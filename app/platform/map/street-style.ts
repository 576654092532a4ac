import type { StyleSpecification } from "@maplibre/maplibre-react-native"
import { env } from "../../env"
import { currentLanguage } from "../../i18n/language"
import { storage } from "../storage"

const key = "mapStyle"
const timeLimitMs = 20_000

/** Labels that tell a place's name tell it in one language, where the map knows it in that language. */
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

/** The access token goes where the service wants it: at the place of "{token}". */
const withToken = (text: string) => text.replaceAll("{token}", encodeURIComponent(env.MAP_TOKEN))

/** What is stored has no token in it: a new version can bring another one. */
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
  // It is large and hardly ever changes: each start would pay for it.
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

/** The streets as the map service draws them; asked once in a run. */
export const fetchStreets = () => {
  fetched ??= request().catch((error) => {
    fetched = undefined
    throw error
  })
  return fetched
}

/** The streets as this phone last got them, for days without a network. Fails when it has none of this service. */
export const readStoredStreets = async () => readStyle((await readStored()).text)

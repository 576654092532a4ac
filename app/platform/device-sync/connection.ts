/** The service refused the request. Any other error means that it can't be reached. */
export class RefusedError extends Error {}

export type SyncedRecord = { readonly _id: string; readonly [field: string]: unknown }

type Answer = { id: number; ok: boolean; error?: string; records?: SyncedRecord[] }
type News = { changed: string; inserted: SyncedRecord[]; modified: SyncedRecord[] }

const answerLimitMs = 10_000
/** After an import there can be thousands of records, all in one answer. */
const recordsLimitMs = 120_000
/** After a change of network, the phone isn't told that its old connection is dead: a ping finds out. */
const lifeSignMs = 45_000

/** One WebSocket to the device-sync service. `docs/device-sync.md` describes its messages. */
export class Connection {
  isOpen = false
  /** Called with the new and changed records of a collection. */
  onChange = (_collection: string, _records: readonly SyncedRecord[]) => {}
  private end = () => {}
  /** Resolves when the connection is closed or lost. */
  readonly ended = new Promise<void>((resolve) => {
    this.end = resolve
  })

  private readonly questions = new Map<number, (answer?: Answer) => void>()
  private lastId = 0
  /** Resolves when the service can be asked. */
  readonly opened = this.answerTo(this.lastId)
  private readonly socket: WebSocket
  private readonly lifeSign = setInterval(() => {
    // Not while another request is open: behind a long answer, the one to the ping would come too late.
    if (this.questions.size === 0) void this.ask("ping").catch(() => {})
  }, lifeSignMs)

  constructor(url: string) {
    this.socket = new WebSocket(url)
    this.socket.onopen = () => {
      this.isOpen = true
      this.hear({ id: 0, ok: true })
    }
    this.socket.onmessage = ({ data }) => this.hear(JSON.parse(String(data)))
    this.socket.onclose = () => this.close()
    // `onclose` follows, whatever the error was.
    this.socket.onerror = () => {}
  }

  /**
   * Fails with a `RefusedError` when the service refuses, and with another error when the connection is lost.
   * `take` gets the records of the answer before any later message is handled.
   */
  async ask(what: string, fields: object = {}, take?: (records: readonly SyncedRecord[]) => void) {
    if (!this.isOpen) throw new Error("There is no connection to the device-sync service")
    const id = ++this.lastId
    const answer = this.answerTo(id, take)
    this.socket.send(JSON.stringify({ ...fields, id, do: what }))
    await answer
  }

  close() {
    this.isOpen = false
    clearInterval(this.lifeSign)
    // Open requests fail right now: on a dead network, the socket may take long to report its end.
    for (const lose of this.questions.values()) lose()
    this.end()
    // A phone ignores `close` on a socket that is still opening: close it again once it has opened.
    this.socket.onopen = () => this.socket.close()
    this.socket.close()
  }

  private answerTo(id: number, take?: (records: readonly SyncedRecord[]) => void) {
    return new Promise<void>((resolve, reject) => {
      const limit = setTimeout(() => this.close(), take ? recordsLimitMs : answerLimitMs)
      this.questions.set(id, (answer) => {
        clearTimeout(limit)
        this.questions.delete(id)
        if (!answer) return reject(new Error("The device-sync service can't be reached"))
        if (!answer.ok) return reject(new RefusedError(answer.error))
        take?.(answer.records ?? [])
        resolve()
      })
    })
  }

  private hear(message: Answer | News) {
    if ("changed" in message) this.onChange(message.changed, [...message.inserted, ...message.modified])
    else this.questions.get(message.id)?.(message)
  }
}

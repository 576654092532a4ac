import { save } from "../files/save.web"
import { onePage } from "./one-page"
import type { Pdf } from "./types"

const type = "application/pdf"

export const pdf: Pdf = {
  async share(name, pictures) {
    const contents = pictures.map(
      async ({ address }) => new Uint8Array(await (await fetch(address)).arrayBuffer()),
    )
    save(`${name}.pdf`, new Blob([onePage(await Promise.all(contents))], { type }))
  },

  async shareFrom(address, name) {
    const answer = await fetch(address)
    if (!answer.ok) throw new Error(`${answer.status} ${answer.statusText}`)
    save(name, new Blob([await answer.arrayBuffer()], { type }))
  },
}

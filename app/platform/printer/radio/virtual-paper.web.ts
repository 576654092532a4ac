import { development } from "../../development"
import { readPaper } from "../read-paper"

const styles = {
  dialog:
    "border:0;padding:0;width:min(420px,92vw);max-height:88vh;background:#8d99a6;box-shadow:0 8px 32px #0008",
  paper: "display:block;width:calc(100% - 32px);margin:0 auto;background:#fff;box-shadow:0 2px 8px #0006",
}

/** Shows a printout until it is clicked. */
export const showPaper = (received: readonly Uint8Array[]) => {
  const bytes = new Uint8Array(received.reduce((length, piece) => length + piece.length, 0))
  let place = 0
  for (const piece of received) {
    bytes.set(piece, place)
    place += piece.length
  }
  const { width, height, data } = readPaper(bytes)
  development.note("printout", { width, height, bytes: bytes.length })

  const paper = document.createElement("canvas")
  Object.assign(paper, { width, height, role: "img", ariaLabel: "Printout" })
  paper.style.cssText = styles.paper
  paper.getContext("2d")?.putImageData(new ImageData(data, width, height), 0, 0)

  const dialog = document.createElement("dialog")
  dialog.ariaLabel = "Virtual printer"
  dialog.style.cssText = styles.dialog
  dialog.addEventListener("click", () => dialog.close())
  dialog.addEventListener("close", () => dialog.remove())
  dialog.append(paper)
  document.body.append(dialog)
  dialog.showModal()
}

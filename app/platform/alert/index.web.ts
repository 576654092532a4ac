import { color, typography } from "../../theme"
import { noteClosing, notePress } from "../../utils/double-press"
import { locale } from "../locale"
import { inTurn } from "./in-turn"

const styles = {
  dialog: `border:0;border-radius:12px;padding:0;width:min(320px,85vw);font-family:${typography.primary};box-shadow:0 8px 32px #0005`,
  content: "display:flex;flex-direction:column;gap:12px;padding:20px",
  title: `margin:0;font-family:${typography.bold};font-weight:normal;font-size:18px`,
  message: "margin:0;font-size:16px;line-height:1.4;white-space:pre-line;max-height:50vh;overflow:auto",
  buttons: "display:flex;flex-wrap:wrap;justify-content:flex-end;gap:8px",
  button: `border:0;background:none;min-width:44px;min-height:44px;padding:0 12px;font:16px ${typography.bold};color:${color.darkPurple}`,
}

const element = <Name extends keyof HTMLElementTagNameMap>(name: Name, style: string, text = "") => {
  const made = document.createElement(name)
  made.style.cssText = style
  made.textContent = text
  // A company's own text may be in the other language: its direction follows from its letters.
  if (text) made.dir = "auto"
  return made
}

export const showAlert = inTurn(({ title, message, buttons, options }, closed) => {
  const dialog = element("dialog", styles.dialog)
  dialog.role = "alertdialog"
  dialog.ariaLabel = title || message || ""

  const content = element("form", styles.content)
  // All texts are aligned by the application's language, also a title in the other one.
  content.style.textAlign = locale.isRTL ? "right" : "left"
  content.method = "dialog"
  if (title) content.append(element("h2", styles.title, title))
  if (message) content.append(element("p", styles.message, message))
  const row = element("div", styles.buttons)
  for (const [index, { text = "OK", style }] of buttons.entries()) {
    const button = element("button", styles.button, text)
    button.value = `${index}`
    if (style === "destructive") button.style.color = color.danger
    row.append(button)
  }
  content.append(row)
  dialog.append(content)

  dialog.addEventListener("click", ({ target, pageX, pageY }) => {
    notePress({ pageX, pageY })
    if (options.cancelable && target === dialog) dialog.close()
  })
  dialog.addEventListener("keydown", (event) => {
    if (event.key !== "Escape") return
    if (!options.cancelable) event.preventDefault()
    // A sheet below listens for the end of the keystroke, and would close with all that was typed in it.
    addEventListener("keyup", (end) => end.stopPropagation(), { capture: true, once: true })
  })
  dialog.addEventListener("close", () => {
    dialog.remove()
    noteClosing()
    closed(dialog.returnValue ? buttons[Number(dialog.returnValue)] : undefined)
  })
  document.body.append(dialog)
  dialog.showModal()
})

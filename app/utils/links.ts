import { translate } from "../i18n"
import { showAlert } from "../platform/alert"
import { links } from "../platform/links"
import { leftToRight } from "./text"

export const handleOpenLink = async (url: string) => {
  if (!(await links.open(url))) showAlert("", `${translate("common.cannotOpenLink")}${leftToRight(url)}`)
}

import { StyleSheet } from "react-native"
import { Icon, type IconType } from "../../../components/icon"
import { Photo } from "../../../components/photo"
import { Pressable } from "../../../components/pressable"
import { translate } from "../../../i18n"
import { tailwindPalette } from "../../../theme"
import { handleOpenLink } from "../../../utils/links"

type Media = { readonly media_type?: string | null; readonly publicUrl?: string | null }
type FileIcon = { readonly name: string; readonly type: IconType; readonly color?: string }

const word: FileIcon = { name: "file-word", type: "FontAwesome5" }
const slides: FileIcon = { name: "file-powerpoint", type: "FontAwesome5" }
const table: FileIcon = { name: "file-excel", type: "FontAwesome5", color: tailwindPalette.green[500] }
const fileIcons: Readonly<Record<string, FileIcon>> = {
  csv: { name: "file-csv", type: "FontAwesome5" },
  doc: word,
  docx: word,
  json: { name: "code-json", type: "MaterialCommunityIcons" },
  pdf: { name: "file-pdf", type: "FontAwesome5" },
  ppt: slides,
  pptx: slides,
  xls: table,
  xlsx: table,
}

/** One attachment of a work order, an asset or a request. A kind that nobody could recognise isn't shown. */
export const _renderMediaContentByType = ({ media_type, publicUrl }: Media) => {
  const kind = media_type ?? ""
  const isPicture = kind === "image" || kind === "thumbnail"
  const icon = Object.hasOwn(fileIcons, kind) ? fileIcons[kind] : undefined
  if (!isPicture && !icon) return null
  return (
    <Pressable
      role="button"
      aria-label={isPicture ? translate("camera.photo") : kind}
      onPress={() => handleOpenLink(publicUrl ?? "")}
      style={[styles.tile, icon && styles.file]}
    >
      {icon ? (
        <Icon {...icon} size={34} color={icon.color ?? tailwindPalette.gray[400]} />
      ) : (
        <Photo address={publicUrl} priority="high" style={styles.picture} />
      )}
    </Pressable>
  )
}

const size = 72

const styles = StyleSheet.create({
  tile: { width: size, height: size, borderRadius: 8, overflow: "hidden" },
  file: { alignItems: "center", justifyContent: "center", backgroundColor: "#e0f2fe" },
  picture: { width: size, height: size, backgroundColor: tailwindPalette.gray[100] },
})

import { StyleSheet } from "react-native"
import { fileGlyphs, Icon, type IconType } from "../../../components/icon"
import { Photo } from "../../../components/photo"
import { Pressable } from "../../../components/pressable"
import { translate } from "../../../i18n"
import { tailwindPalette } from "../../../theme"
import { handleOpenLink } from "../../../utils/links"

type Media = { readonly media_type?: string | null; readonly publicUrl?: string | null }

const glyphOf = (kind: string) =>
  Object.hasOwn(fileGlyphs, kind) ? fileGlyphs[kind as keyof typeof fileGlyphs] : undefined

const iconOf = (kind: string): { name: string; type: IconType; color?: string } | undefined => {
  if (kind === "json") return { name: "code-json", type: "MaterialCommunityIcons" }
  const name = glyphOf(kind)
  return (
    name && {
      name,
      type: "FontAwesome5",
      color: name === "file-excel" ? tailwindPalette.green[500] : undefined,
    }
  )
}

/** One attachment of a work order, an asset or a request. An unknown type isn't shown. */
export const _renderMediaContentByType = ({ media_type, publicUrl }: Media) => {
  const kind = media_type ?? ""
  const isPicture = kind === "image" || kind === "thumbnail"
  const icon = iconOf(kind)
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

import { useFocusEffect } from "@react-navigation/native"
import { type ReactElement, useCallback, useState } from "react"
import { StyleSheet } from "react-native"
import { ImageViewer } from "../../../components/image-viewer"
import { Photo } from "../../../components/photo"
import { Pressable } from "../../../components/pressable"
import { useStores } from "../../../models"
import { tailwindPalette } from "../../../theme"
import { renderName, reporting } from "../../../utils"
import { MoreLessText } from "../more-less-text"
import type { DetailRow } from "../record-details"

type Values = { readonly [key: string]: unknown }

/** The fields that the company has defined for its assets. `viewer` has to be rendered on the screen. */
export const useCustomRows = (
  module: "asset" | "asset-unit",
  values: Values = {},
): { rows: DetailRow[]; viewer: ReactElement } => {
  const { serviceStore } = useStores()
  const [viewed, setViewed] = useState<string>()
  // On each focus, since an asset that was opened from its unit has loaded other fields.
  useFocusEffect(
    useCallback(
      () => void reporting("reading custom fields", () => serviceStore.getCustomFields(module)),
      [module, serviceStore],
    ),
  )

  const shown = (type: string, name: string, text: string): Partial<DetailRow> => {
    if (type === "long_text") return { value: <MoreLessText text={text} linesToShow={4} />, isBelow: true }
    if (type !== "photo") return { value: text }
    const picture = (
      <Pressable role="img" aria-label={name} onPress={() => setViewed(text)} style={styles.picture}>
        <Photo address={text} style={styles.picture} />
      </Pressable>
    )
    return { value: picture, isBelow: true }
  }
  const rows = serviceStore.customFields
    .filter((field) => field.module === module && ![undefined, null, ""].includes(values[field.key] as null))
    .map((field) => {
      const label = renderName(field.name, field.local_name)
      return { label, value: undefined, ...shown(field.type, label, `${values[field.key]}`) }
    })

  return {
    rows,
    viewer: (
      <ImageViewer
        isVisible={viewed !== undefined}
        images={viewed === undefined ? [] : [viewed]}
        onClose={() => setViewed(undefined)}
      />
    ),
  }
}

const styles = StyleSheet.create({
  picture: { width: 100, height: 100, borderRadius: 8, backgroundColor: tailwindPalette.gray[100] },
})

/*
 * Shows the attachment tiles of maintenance screens, and a coloured chip for each work order
 * status and each priority. The chips are built from the keys of the model's own tables, so an
 * entry added there appears here without a change.
 */
import { View } from "react-native"
import { Icon } from "../../../components/icon"
import { images } from "../../../components/images"
import { Text } from "../../../components/text"
import {
  type Priority,
  priorityColor,
  statusType,
  type WorkOrderStatus,
} from "../../../models/service-store/work-orders"
import { assetUri } from "../../../platform/asset"
import { _renderMediaContentByType } from "../../maintenance/media-tile"
import type { Section } from "../section"

const row = { flexDirection: "row", flexWrap: "wrap", gap: 12 } as const
const chip = { flexDirection: "row", alignItems: "center", gap: 6, padding: 8, borderRadius: 8 } as const

/**
 * Each tile gets the same photo as its address, even the pdf and the csv, so the differences
 * between tiles come from media_type alone.
 */
const TilesDemo = () => (
  <View style={row}>
    {["image", "thumbnail", "pdf", "csv", "json", "ppt", "xls", "doc"].map((media_type) => (
      <View key={media_type}>
        {_renderMediaContentByType({ media_type, publicUrl: assetUri(images.photo) })}
      </View>
    ))}
  </View>
)

/**
 * Object.keys returns plain strings, hence the casts back to the key types. The text keys are
 * built from the same names: each status needs a text under workOrders, and each priority one
 * under workRequests.
 */
const StatesDemo = () => (
  <View style={row}>
    {(Object.keys(statusType) as WorkOrderStatus[]).map((status) => {
      const { icon, style } = statusType[status]
      return (
        <View key={status} style={[chip, { backgroundColor: style.backgroundColor }]}>
          <Icon name={icon} size={18} color={style.color} />
          <Text tx={`workOrders.${status}`} style={{ color: style.color }} />
        </View>
      )
    })}
    {(Object.keys(priorityColor) as Priority[]).map((priority) => (
      <View key={priority} style={[chip, { backgroundColor: priorityColor[priority] }]}>
        <Text tx={`workRequests.${priority}`} />
      </View>
    ))}
  </View>
)

export const maintenanceSections: Section[] = [
  { title: "Attachment tiles", Demo: TilesDemo },
  { title: "Work order states", Demo: StatesDemo },
]

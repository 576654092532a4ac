import { observer } from "mobx-react-lite"
import { StyleSheet, View } from "react-native"
import Svg, { Circle } from "react-native-svg"
import { Icon } from "../../../components/icon"
import { Pressable } from "../../../components/pressable"
import { Text } from "../../../components/text"
import { type TxKey, translate } from "../../../i18n"
import { type RootStore, useStores } from "../../../models"
import { color } from "../../../theme"
import { extensionOf } from "../../../utils/media-folder"

const icons: Partial<Record<string, string>> = {
  pdf: "file-pdf",
  ppt: "file-powerpoint",
  pptx: "file-powerpoint",
  png: "file-image",
  jpeg: "file-image",
  jpg: "file-image",
}

type FileRowProps = {
  file: RootStore["mediaStore"]["assignedProducts"][number]["assigned_media"][number]
  onDownload: () => void
  onOpen: () => unknown
}

export const FileRow = observer(function FileRow({ file, onDownload, onOpen }: FileRowProps) {
  const { processingMediaId, processingMediaFileRatio } = useStores().mediaStore
  const extension = extensionOf(file.url ?? "")
  const isHere = !!file.path
  const tx: TxKey = isHere ? "common.open" : "common.download"
  return (
    <View style={styles.row}>
      <Icon type="FontAwesome5" name={icons[extension] ?? "file"} size={28} color={color.palette.grey_600} />
      <View style={styles.texts}>
        <Text numberOfLines={2}>{file.name}</Text>
        <Text style={styles.extension}>{extension}</Text>
      </View>
      {file.clicked > 0 && (
        <View role="img" aria-label={translate("common.done")}>
          <Icon name="checkmark-circle" size={22} color={color.shadeOfGreen} />
        </View>
      )}
      {processingMediaId === file._id ? (
        <View
          role="progressbar"
          aria-valuenow={Math.round(processingMediaFileRatio * 100)}
          style={styles.action}
        >
          <Pie ratio={processingMediaFileRatio} />
        </View>
      ) : (
        <Pressable
          role="button"
          aria-label={`${translate(tx)} ${file.name}`}
          onPress={isHere ? onOpen : onDownload}
          style={({ pressed }) => [styles.action, pressed && styles.pressed]}
        >
          <Icon name={isHere ? "folder-open-outline" : "cloud-download-outline"} color={color.darkPurple} />
        </Pressable>
      )}
    </View>
  )
})

const [size, radius] = [26, 5.5]
const around = 2 * Math.PI * radius

/** A circle that fills clockwise. */
const Pie = ({ ratio }: { ratio: number }) => (
  <Svg width={size} height={size} rotation={-90}>
    <Circle cx={size / 2} cy={size / 2} r={size / 2 - 1} fill="none" stroke={color.darkPurple} />
    <Circle
      cx={size / 2}
      cy={size / 2}
      r={radius}
      fill="none"
      stroke={color.darkPurple}
      strokeWidth={2 * radius}
      strokeDasharray={[ratio * around, around]}
    />
  </Svg>
)

const styles = StyleSheet.create({
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    minHeight: 64,
    paddingStart: 16,
    paddingEnd: 8,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderColor: color.line,
  },
  texts: { flex: 1 },
  extension: { fontSize: 12, color: color.palette.grey_600 },
  action: { width: 48, height: 48, alignItems: "center", justifyContent: "center" },
  pressed: { opacity: 0.5 },
})

import type { ReactNode } from "react"
import { StyleSheet, View } from "react-native"
import { avatarColorOf, ClientAvatar } from "../../../components/client-avatar"
import { Icon } from "../../../components/icon"
import { Photo } from "../../../components/photo"
import { Pressable } from "../../../components/pressable"
import { Text } from "../../../components/text"
import { translate } from "../../../i18n"
import { color } from "../../../theme"
import { renderName } from "../../../utils"

type ExecutionRowProps = {
  name: string
  localName?: string | null
  photo?: string | null
  /** Whether the row has to be filled, as its star says. */
  isRequired?: boolean
  /** Whether an answer is missing here, which the row's colour shows. */
  isWrong?: boolean
  lines?: number
  height?: number
  /** Controls at the end of the row. */
  children?: ReactNode
  /** Without it, only the controls of the row can be pressed. */
  onPress?: () => void
}

/** A template, group or source in a list. */
export const ExecutionRow = ({
  name,
  localName,
  photo,
  isRequired,
  isWrong,
  lines = 2,
  height,
  children,
  onPress,
}: ExecutionRowProps) => {
  const shown = renderName(name, localName)
  const size = height === undefined ? styles.tall : { height }
  const content = (
    <>
      <View style={[styles.avatar, isRequired && styles.required]}>
        {photo ? (
          <Photo address={photo} style={styles.photo} />
        ) : (
          <ClientAvatar name={shown} avatarColor={avatarColorOf(name)} />
        )}
      </View>
      <Text numberOfLines={lines} style={styles.name}>
        {shown}
        {isRequired && <Text style={styles.star}> *</Text>}
      </Text>
      {children}
    </>
  )
  if (!onPress) return <View style={[styles.row, size, isWrong && styles.wrong]}>{content}</View>
  return (
    <Pressable
      role="button"
      onPress={onPress}
      style={({ pressed }) => [styles.row, size, pressed && styles.pressed, isWrong && styles.wrong]}
    >
      {content}
      <Icon name="chevron-forward" size={20} color={color.palette.grey_500} />
    </Pressable>
  )
}

/** A small coloured mark. Its label is for screen readers. */
export const Dot = ({ tint, label }: { tint: string; label: string }) => (
  <View role="img" aria-label={label} style={[styles.halo, { backgroundColor: `${tint}33` }]}>
    <View style={[styles.dot, { backgroundColor: tint }]} />
  </View>
)
export const DoneDot = () => <Dot tint={color.success} label={translate("common.done")} />

const styles = StyleSheet.create({
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    paddingHorizontal: 16,
    borderBottomWidth: 1,
    borderBottomColor: color.line,
    backgroundColor: color.background,
  },
  tall: { minHeight: 64, paddingVertical: 8 },
  pressed: { backgroundColor: color.greyBackground },
  wrong: { borderBottomWidth: 2, borderBottomColor: color.danger },
  avatar: { borderWidth: 2, borderColor: color.lightGray, borderRadius: 12 },
  required: { borderColor: color.danger },
  photo: { width: 44, height: 44, borderRadius: 10 },
  name: { flex: 1, fontSize: 15, lineHeight: 21 },
  star: { color: color.danger },
  halo: { width: 18, height: 18, borderRadius: 9, alignItems: "center", justifyContent: "center" },
  dot: { width: 8, height: 8, borderRadius: 4 },
})

import { StyleSheet, View } from "react-native"
import { ClientAvatar } from "../../../components/client-avatar"
import { Icon } from "../../../components/icon"
import { IconButton } from "../../../components/icon-button"
import { Pressable } from "../../../components/pressable"
import { Text } from "../../../components/text"
import { isRTL, translate } from "../../../i18n"
import { canPrintReceipts } from "../../../platform/printer"
import { color } from "../../../theme"
import { leftToRight } from "../../../utils"

type FormHistoryItemProps = {
  title: string
  /** The colour of the avatar. */
  backgroundColor: string
  clientName?: string
  date?: string
  onPress: () => void
  /** Prints the result. Left out where the phone can't print. */
  handlePrintPress?: () => void
  /** Whether another print is running. */
  disabeld?: () => boolean
}

/** A form, or one of its results. */
export const FormHistoryItem = ({
  title,
  backgroundColor,
  clientName,
  date,
  onPress,
  handlePrintPress,
  disabeld,
}: FormHistoryItemProps) => (
  <View style={styles.row}>
    <Pressable
      role="link"
      onPress={onPress}
      style={({ pressed }) => [styles.main, pressed && styles.pressed]}
    >
      <ClientAvatar name={clientName || title} avatarColor={backgroundColor} isRound />
      <View style={styles.texts}>
        <Text numberOfLines={2} style={styles.title}>
          {title}
        </Text>
        {!!clientName && (
          <View style={styles.notes}>
            <Text style={styles.note}>{clientName}</Text>
            {date && <Text style={styles.note}>{translate("formHistoryScreen.at") + leftToRight(date)}</Text>}
          </View>
        )}
      </View>
    </Pressable>
    {handlePrintPress && canPrintReceipts ? (
      <IconButton
        icon="print"
        label={`${translate("bluetooth.print")} ${title}`}
        disabled={disabeld?.()}
        onPress={handlePrintPress}
      />
    ) : (
      <Icon type="Feather" name={isRTL() ? "chevron-left" : "chevron-right"} color={color.grayChateau} />
    )}
  </View>
)

const styles = StyleSheet.create({
  row: {
    flexDirection: "row",
    alignItems: "center",
    paddingEnd: 12,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: color.line,
  },
  main: { flex: 1, flexDirection: "row", alignItems: "center", gap: 12, minHeight: 64, padding: 12 },
  pressed: { opacity: 0.6 },
  texts: { flex: 1, gap: 2 },
  title: { fontSize: 16, lineHeight: 23, fontWeight: "bold" },
  // A date moves to the next line as a whole.
  notes: { flexDirection: "row", flexWrap: "wrap" },
  note: { fontSize: 14, lineHeight: 20, color: color.grey_600 },
})

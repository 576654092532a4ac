import { memo } from "react"
import { ActivityIndicator, StyleSheet, View } from "react-native"
import { Button } from "../../../components/button"
import { Dialog, DialogCard } from "../../../components/dialog"
import { Text } from "../../../components/text"
import { color, typography } from "../../../theme"

type ModalAlertProps = {
  isVisible: boolean
  backdropOpacity?: number
  /** Called for a tap on the backdrop, and for the button of the error. */
  onBackdropPress?: () => void
  onModalHide?: () => void
  showTitle?: boolean
  title?: string | null
  /** Shows the job's error in place of its progress. */
  isError?: boolean
  titleColorError?: string
  message?: string | null
  messageFontColor?: string
  /** -1 hides the count. */
  isProgress?: number
  progressCount?: string
  btnTitle?: string | null
}

/** The progress of a long job. If the job fails, the same dialog shows the error. */
export const ModalAlert = memo(function ModalAlert({
  isVisible,
  backdropOpacity,
  onBackdropPress,
  onModalHide,
  showTitle,
  title,
  isError,
  titleColorError,
  message,
  messageFontColor,
  isProgress,
  progressCount,
  btnTitle,
}: ModalAlertProps) {
  return (
    <Dialog
      isVisible={isVisible}
      backdropOpacity={backdropOpacity}
      onDismiss={onBackdropPress}
      onHidden={onModalHide}
    >
      <DialogCard role="alert" aria-live="polite" style={styles.card}>
        {showTitle && (
          <>
            <Text style={[styles.title, isError && titleColorError ? { color: titleColorError } : null]}>
              {` ${title ?? ""}`}
            </Text>
            <View style={styles.divider} />
          </>
        )}
        <View style={[styles.row, isError && styles.errorRow]}>
          {!isError && <ActivityIndicator color={color.primary} />}
          <Text style={[styles.message, isError && messageFontColor ? { color: messageFontColor } : null]}>
            {message}
            {!isError && isProgress !== -1 && (
              <Text style={[styles.message, styles.count]}>{` ${progressCount ?? ""}`}</Text>
            )}
          </Text>
        </View>
        {isError && (
          <Button
            text={btnTitle ?? ""}
            color={color.carrotOrange}
            onPress={() => onBackdropPress?.()}
            style={styles.button}
            textStyle={styles.buttonText}
          />
        )}
      </DialogCard>
    </Dialog>
  )
})

const styles = StyleSheet.create({
  card: { gap: 0 },
  title: { fontFamily: typography.thin, fontSize: 18 },
  divider: { width: "35%", height: 1, marginVertical: 8, backgroundColor: color.line },
  row: { flexDirection: "row", alignItems: "center", gap: 12, minHeight: 48 },
  errorRow: { marginTop: 20 },
  message: {
    flexShrink: 1,
    fontFamily: typography.thin,
    fontSize: 17,
    lineHeight: 25,
    color: color.blackDark,
  },
  count: { color: color.whatsapp },
  button: { alignSelf: "flex-end", width: 80, marginTop: 16, paddingHorizontal: 0 },
  buttonText: { fontSize: 18, color: color.primaryWhite },
})

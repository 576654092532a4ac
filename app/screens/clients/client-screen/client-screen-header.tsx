import { useRef } from "react"
import { ActivityIndicator, Dimensions, StyleSheet, View } from "react-native"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import { ActionSheet } from "../../../components/action-sheet"
import type { SheetHandle } from "../../../components/bottom-sheet"
import { BackButton } from "../../../components/header-controls"
import { Icon } from "../../../components/icon"
import { Pressable } from "../../../components/pressable"
import { Text } from "../../../components/text"
import { translate } from "../../../i18n"
import { color } from "../../../theme"
import { capitalize, leftToRight } from "../../../utils"
import { MakeCallButton } from "./make-call-button"

export const HEADER_HEIGHT = Dimensions.get("window").height / 4

type ClientScreenHeaderProps = {
  /** The client's name. */
  topText: string
  /** The day of the last visit, "NEVER", or an empty text while the answer of the back office is missing. */
  bottomText: string
  /** Whether the client's location is verified. */
  verified: boolean
  /** Whether changes of the client still have to be sent. */
  isWaiting: boolean
  refusal: string | undefined
  phoneNumber: string
  /** The client form is being prepared, to be edited or only viewed. */
  updatingClient: boolean
  ViewingClient: boolean
  repCanMakeCall: boolean
  remindersNumber: number
  goBack: () => void
  onMapPress: () => void
  onPhonePress: () => void
  handleViewClientPress: () => void
  handleEditClientPress: () => void
  frequencyReportPress: () => void
  onReminderTextPressed: () => void
}

/** The name of the client, with the buttons to call, locate or edit the client. */
export const ClientScreenHeader = ({
  topText,
  bottomText,
  verified,
  isWaiting,
  refusal,
  phoneNumber,
  updatingClient,
  ViewingClient,
  repCanMakeCall,
  remindersNumber,
  goBack,
  onMapPress,
  onPhonePress,
  handleViewClientPress,
  handleEditClientPress,
  frequencyReportPress,
  onReminderTextPressed,
}: ClientScreenHeaderProps) => {
  const { top } = useSafeAreaInsets()
  const options = useRef<Pick<SheetHandle, "show">>(null)
  const name = capitalize(topText)
  const actions = [handleViewClientPress, handleEditClientPress, frequencyReportPress]

  return (
    <View style={[styles.header, { paddingTop: top }]}>
      <View style={styles.row}>
        <BackButton style={styles.white} onPress={goBack} />
        <View style={styles.fill} />
        <IconButton icon="map" label={translate("clientDetails.location")} onPress={onMapPress} />
        {updatingClient || ViewingClient ? (
          <View style={styles.button}>
            <ActivityIndicator color={color.light} />
          </View>
        ) : (
          <IconButton
            icon="dots-horizontal"
            label={translate("clientScreen.clientOptions")}
            onPress={() => options.current?.show()}
          />
        )}
      </View>

      <View style={styles.client}>
        {!!name && (
          <View aria-hidden style={styles.circle}>
            <Text style={styles.letter}>{[...name][0]}</Text>
          </View>
        )}
        <View style={styles.fill}>
          {!!name && (
            <View style={styles.nameRow}>
              <Text role="heading" style={styles.name} numberOfLines={2} maxLength={50}>
                {name}
              </Text>
              {verified && <Icon type="MaterialIcons" name="verified" size={20} color={color.light} />}
            </View>
          )}
          <View style={styles.nameRow}>
            <Text style={styles.lastVisit}>
              {translate("clientScreen.lastVisit")}{" "}
              {bottomText === "NEVER" ? translate("clientScreen.never") : leftToRight(bottomText)}
            </Text>
            {!bottomText && <ActivityIndicator size="small" color={color.light} />}
          </View>
          {isWaiting && (
            <View style={styles.nameRow}>
              <Icon name={refusal ? "alert-circle-outline" : "time-outline"} size={16} color={color.light} />
              <Text text={refusal ?? translate("common.waitingToBeSent")} style={styles.lastVisit} />
            </View>
          )}
        </View>
      </View>

      <View style={[styles.row, styles.contact]}>
        {!!phoneNumber && (
          <IconButton
            icon="phone"
            label={`${translate("clientScreen.call")} ${phoneNumber}`}
            onPress={onPhonePress}
          />
        )}
        <View style={styles.fill}>
          {remindersNumber > 0 && (
            <Pressable role="link" onPress={onReminderTextPressed} style={styles.reminders}>
              <Text style={styles.remindersText} numberOfLines={2}>
                {translate("clientScreen.remindersHintFirstTerm")}
                {remindersNumber} {translate("clientScreen.remindersHintSecondTerm")}
              </Text>
            </Pressable>
          )}
        </View>
        <MakeCallButton repCanMakeCall={repCanMakeCall} />
      </View>

      <ActionSheet
        actionSheetRef={options}
        options={[
          translate("clientDetails.viewClient"),
          translate("clientDetails.editClient"),
          translate("clientDetails.frequencyReport"),
          translate("common.cancel"),
        ]}
        cancelButtonIndex={actions.length}
        destructiveButtonIndex={actions.length}
        onPress={(index) => actions[index]?.()}
      />
    </View>
  )
}

type IconButtonProps = { icon: string; label: string; onPress: () => void }

const IconButton = ({ icon, label, onPress }: IconButtonProps) => (
  <Pressable
    role="button"
    aria-label={label}
    onPress={onPress}
    style={({ pressed }) => [styles.button, pressed && styles.pressed]}
  >
    <Icon type="MaterialCommunityIcons" name={icon} size={24} color={color.light} />
  </Pressable>
)

const styles = StyleSheet.create({
  header: {
    minHeight: HEADER_HEIGHT,
    justifyContent: "space-between",
    paddingBottom: 8,
    backgroundColor: color.darkPurple,
  },
  row: { flexDirection: "row", alignItems: "center", minHeight: 48, paddingEnd: 8 },
  contact: { paddingStart: 8 },
  fill: { flex: 1 },
  white: { color: color.light },
  button: { width: 48, height: 48, alignItems: "center", justifyContent: "center", borderRadius: 24 },
  pressed: { backgroundColor: "rgba(255, 255, 255, 0.2)" },
  client: { flexDirection: "row", alignItems: "center", gap: 12, paddingHorizontal: 16 },
  circle: {
    width: 56,
    height: 56,
    alignItems: "center",
    justifyContent: "center",
    borderWidth: 2,
    borderStyle: "dotted",
    borderColor: color.light,
    borderRadius: 28,
  },
  letter: { fontSize: 24, fontWeight: "bold", color: color.light },
  nameRow: { flexDirection: "row", alignItems: "center", gap: 6 },
  name: { flexShrink: 1, fontSize: 18, lineHeight: 26, fontWeight: "bold", color: color.light },
  lastVisit: { fontSize: 13, color: color.light },
  reminders: { minHeight: 44, justifyContent: "center", paddingHorizontal: 8 },
  remindersText: { fontSize: 13, color: color.light, textDecorationLine: "underline" },
})

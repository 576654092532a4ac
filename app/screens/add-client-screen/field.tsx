import { computed } from "mobx"
import { observer } from "mobx-react-lite"
import { useMemo } from "react"
import {
  ActivityIndicator,
  type TextInput as PlatformTextInput,
  Pressable,
  StyleSheet,
  Switch,
  View,
} from "react-native"
import { Icon } from "../../components/icon"
import { Photo } from "../../components/photo"
import { Text, TextInput } from "../../components/text"
import { isRTL, translate } from "../../i18n"
import { type RootStore, useStores } from "../../models"
import { color } from "../../theme"
import { renderName } from "../../utils"
import { type CustomEntry, type Entry, itemType, serverNameOf } from "./fields"
import type { useDialogs } from "./use-dialogs"

type Client = RootStore["clientStore"]["client"]

export type FieldProps = {
  entry: Entry
  /** The text field below, if there is one: the keyboard leads there. */
  next?: Entry["key"]
  /** The list to choose from is on its way. */
  isLoading: boolean
  form: Pick<ReturnType<typeof useDialogs>, "openPicker" | "openCamera" | "openDate" | "openPicture"> & {
    openMap: () => void
    /** The text fields that are there. */
    inputs: Map<Entry["key"], PlatformTextInput>
  }
}

/** A row of the form: the label, what fills the field, and why the back office refused it. */
export const Field = observer(function Field(props: FieldProps) {
  const error = useStores().clientStore.validationErrorsObject[serverNameOf(props.entry)]
  const Row = rows[itemType(props.entry)]
  return (
    <View style={styles.field}>
      <Row {...props} />
      {!!error && <Text role="alert" style={styles.error}>{` *${error}`}</Text>}
    </View>
  )
})

const labelOf = (entry: Entry) =>
  "local_name" in entry ? renderName(entry.name, entry.local_name) : entry.name

type LabelProps = {
  entry: Entry
  isGrey?: boolean
  /** Leads into the field: a finger meets the label more easily than a short text. */
  onPress?: () => void
}

const Label = ({ entry, isGrey, onPress }: LabelProps) => (
  <Pressable
    accessible={false}
    focusable={false}
    pointerEvents={onPress ? "auto" : "none"}
    onPress={onPress}
    style={styles.label}
  >
    <Text style={[styles.labelText, isGrey && styles.grey]} numberOfLines={3}>
      {labelOf(entry)}
      {"mandatory" in entry && entry.mandatory && <Text style={styles.star}> *</Text>}
    </Text>
  </Pressable>
)

/** Follows the one field: a key typed into another doesn't draw this row again. */
const useValue = (entry: Entry) => {
  const { clientStore } = useStores()
  return useMemo(
    () =>
      computed(() =>
        "place" in entry
          ? clientStore.client.customFields[entry.place]?.value
          : clientStore.client[entry.key],
      ),
    [clientStore, entry],
  ).get()
}

const ofPlace = new Set<string>(["country", "state", "street", "city"])
const numbers = new Set<string>(["cellPhone", "phoneNumber", "tax_number", "clientCode"])
const addresses = new Set<string>(["email", "website"])

const TextRow = observer(function TextRow({ entry, next, form }: FieldProps) {
  const { clientStore } = useStores()
  const { client, readOnly } = clientStore
  const value = useValue(entry)
  const { key, type } = entry
  const isCustom = "place" in entry
  const isLocked = !isCustom && client.location_verified && ofPlace.has(key)
  const disabledMe = readOnly || isLocked
  const isNumber = type === "number"
  const isAddress = !isCustom && addresses.has(key)
  const hasLines = isCustom ? !isNumber : key === "comment"

  const write = (text: string) =>
    isCustom
      ? clientStore.updateCustomFields(entry.place, text)
      : clientStore.updateClientDataByKey(entry.key, text)

  return (
    <View style={styles.row}>
      <Label entry={entry} onPress={() => form.inputs.get(key)?.focus()} />
      <TextInput
        ref={(input) => {
          if (input) form.inputs.set(key, input)
          return () => void form.inputs.delete(key)
        }}
        aria-label={labelOf(entry)}
        value={typeof value === "string" ? value : ""}
        onChangeText={write}
        editable={!disabledMe}
        placeholder={disabledMe ? undefined : translate("clientDetails.TapToEnter")}
        placeholderTextColor={color.palette.grey_500}
        multiline
        keyboardType={isNumber ? "numeric" : key === "cellPhone" ? "phone-pad" : "default"}
        autoCapitalize={isAddress ? "none" : undefined}
        autoCorrect={!isAddress}
        returnKeyType={hasLines ? undefined : next ? "next" : "done"}
        submitBehavior={hasLines ? "newline" : next ? "submit" : "blurAndSubmit"}
        // The same for a browser, which doesn't know the property above.
        blurOnSubmit={!hasLines}
        onSubmitEditing={() => next && form.inputs.get(next)?.focus()}
        style={[
          styles.input,
          isLocked && styles.grey,
          (isNumber || isAddress || numbers.has(key)) && styles.leftToRight,
        ]}
      />
    </View>
  )
})

const ChainSwitch = observer(function ChainSwitch({ entry }: FieldProps) {
  const { clientStore } = useStores()
  const { isChain } = clientStore.client
  const toggle = () => {
    clientStore.updateClientDataByKey("isChain", !isChain)
    clientStore.updateClientDataByKey("chain")
  }
  return (
    <Pressable
      role="switch"
      aria-checked={isChain}
      disabled={clientStore.readOnly}
      onPress={toggle}
      style={styles.row}
    >
      <Label entry={entry} />
      <View aria-hidden pointerEvents="none" style={styles.control}>
        <Switch value={isChain} trackColor={track} thumbColor={color.light} {...browserOnly} />
      </View>
    </Pressable>
  )
})
// A browser gives the thumb of a switch that is on a colour of its own.
const browserOnly = { activeThumbColor: color.light }
const track = { true: color.primary, false: color.grayChateau }

const tagNames = (tags: Client["clientTags"]) => tags.map(({ tag }) => tag).join(",")

const chosenTexts: Partial<Record<Entry["key"], (client: Client) => string | undefined>> = {
  formattedAddress: ({ formattedAddress }) => formattedAddress,
  clientTags: ({ clientTags }) => tagNames(clientTags),
  areaTags: ({ areaTags }) => tagNames(areaTags),
  selectedChannel: ({ selectedChannel: channel }) =>
    "name" in channel ? renderName(channel.name ?? "", channel.localName) : "",
  speciality: ({ speciality }) =>
    speciality.map((item) => renderName(item.name ?? "", item.local_name)).join(","),
  chain: ({ chain }) => chain.name,
}

const Selection = observer(function Selection({ entry, isLoading, form }: FieldProps) {
  const { client, readOnly } = useStores().clientStore
  const isMap = entry.key === "formattedAddress"
  const isOff = entry.key === "chain" && client.isChain
  const isLocked = isMap && client.location_verified
  return (
    <Pressable
      role="button"
      disabled={readOnly || isOff || isLocked}
      onPress={() => (isMap ? form.openMap() : form.openPicker(entry))}
      style={({ pressed }) => [styles.row, pressed && styles.pressed]}
    >
      <Label entry={entry} isGrey={isOff} />
      <Text style={[styles.value, isLocked && styles.grey]}>{chosenTexts[entry.key]?.(client)}</Text>
      {isLoading ? (
        <ActivityIndicator size="small" color={color.primary} style={styles.mark} />
      ) : (
        !readOnly && !isOff && <Mark name={isLocked ? "lock-closed-outline" : forward()} />
      )}
    </Pressable>
  )
})

const forward = () => (isRTL() ? "chevron-back" : "chevron-forward")
const Mark = ({ name }: { name: string }) => (
  <View style={styles.mark}>
    <Icon name={name} size={20} color={color.palette.grey_500} />
  </View>
)

/** A date, or one of a custom list. */
const CustomChoice = observer(function CustomChoice({ entry, form }: FieldProps) {
  const { readOnly } = useStores().clientStore
  const value = useValue(entry)
  const isDate = entry.type === "date"
  const prompt = translate(isDate ? "clientDetails.SelectDate" : "clientDetails.select")
  return (
    <Pressable
      role="button"
      disabled={readOnly}
      onPress={() => (isDate ? form.openDate(entry as CustomEntry) : form.openPicker(entry))}
      style={({ pressed }) => [styles.row, pressed && styles.pressed]}
    >
      <Label entry={entry} />
      <Text style={[styles.value, !value && styles.prompt]}>
        {typeof value === "string" && value ? value : readOnly ? "" : prompt}
      </Text>
      {!readOnly && <Mark name={isDate ? "calendar-outline" : value ? "pencil" : forward()} />}
    </Pressable>
  )
})

const PhotoRow = observer(function PhotoRow({ entry, form }: FieldProps) {
  const { clientStore } = useStores()
  const { readOnly } = clientStore
  const value = useValue(entry)
  const photo = entry as CustomEntry
  const address = value && typeof value === "object" && "uri" in value ? value.uri : value
  return (
    <View style={styles.row}>
      <Pressable
        role="button"
        aria-label={`${labelOf(entry)} ${translate("clientDetails.takePhoto")}`}
        disabled={readOnly}
        onPress={() => form.openCamera(photo)}
        style={({ pressed }) => [StyleSheet.absoluteFill, pressed && styles.pressed]}
      />
      <Label entry={entry} />
      <View pointerEvents="box-none" style={styles.control}>
        {typeof address === "string" && !!address && (
          <>
            <Pressable
              role="img"
              aria-label={labelOf(entry)}
              hitSlop={4}
              onPress={() => form.openPicture(address)}
            >
              <Photo address={address} style={styles.thumbnail} />
            </Pressable>
            {!readOnly && (
              <Pressable
                role="button"
                aria-label={`${translate("common.delete")} ${labelOf(entry)}`}
                onPress={() => clientStore.updateCustomFields(photo.place, "")}
                style={styles.remove}
              >
                <Icon name="trash-outline" size={20} color={color.danger} />
              </Pressable>
            )}
          </>
        )}
      </View>
      {!readOnly && (
        <View pointerEvents="none">
          <Mark name={value ? "pencil" : "camera-outline"} />
        </View>
      )}
    </View>
  )
})

const rows = {
  string: TextRow,
  switch: ChainSwitch,
  select: Selection,
  photo: PhotoRow,
  date: CustomChoice,
  list: CustomChoice,
}

const styles = StyleSheet.create({
  field: { borderBottomWidth: StyleSheet.hairlineWidth, borderBottomColor: color.line },
  row: { flexDirection: "row", alignItems: "center", minHeight: 56, paddingStart: 16, paddingEnd: 12 },
  pressed: { backgroundColor: color.greyBackground },
  label: {
    width: "38%",
    alignSelf: "stretch",
    justifyContent: "center",
    paddingVertical: 8,
    paddingEnd: 12,
  },
  labelText: { fontSize: 14, lineHeight: 20 },
  star: { color: color.danger },
  grey: { color: color.palette.grey_500 },
  input: {
    flex: 1,
    minWidth: 0,
    minHeight: 56,
    paddingVertical: 16,
    fontSize: 15,
    lineHeight: 24,
    // A phone's field grows with its text; a browser's has to be told.
    ...({ fieldSizing: "content" } as object),
  },
  leftToRight: { direction: "ltr", writingDirection: "ltr" },
  value: { flex: 1, paddingVertical: 12, fontSize: 15, lineHeight: 24 },
  prompt: { color: color.palette.grey_500 },
  control: { flex: 1, flexDirection: "row", alignItems: "center" },
  mark: { width: 28, height: 44, alignItems: "center", justifyContent: "center" },
  thumbnail: { width: 40, height: 40, borderRadius: 6 },
  // Away from the middle of the row and from its end, where a thumb that wants another photo comes down.
  remove: {
    width: 44,
    height: 44,
    alignItems: "center",
    justifyContent: "center",
    marginStart: "auto",
    marginEnd: 12,
  },
  error: { paddingHorizontal: 16, paddingBottom: 10, fontSize: 13, lineHeight: 18, color: color.danger },
})

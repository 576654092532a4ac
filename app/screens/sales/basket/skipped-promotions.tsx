/*
 * Lets the user switch promotions on and off in a sheet, as a draft that leaves the component only
 * when the apply button is pressed. The document's two promotion lists are merged into one list of
 * switches, and each press replaces the draft with a changed copy. The draft remembers the state
 * of the document it was based on, and is ignored once that has changed.
 */
import { type Ref, useMemo, useState } from "react"
import { StyleSheet, useWindowDimensions, View } from "react-native"
import { BottomSheet, type SheetHandle, SheetScrollView } from "../../../components/bottom-sheet"
import { Button } from "../../../components/button"
import { Pressable } from "../../../components/pressable"
import { SwitchMark } from "../../../components/switch-mark"
import { Text } from "../../../components/text"
import { translate } from "../../../i18n"
import type { RootStore } from "../../../models"
import { color, typography } from "../../../theme"

type Document = RootStore["salesStore"]["invoice"]
type Chosen = Pick<Document, "skip_promos" | "skipped_promotions">
type Switch = { readonly _id: string; readonly name: string; readonly checked: boolean }

/** The applied and the skipped promotions. One that is in both lists counts as skipped. */
const switchesOf = ({ promotions, skipped_promotions = [] }: Partial<Document>) => {
  const applied = (promotions ?? []).map(({ _id, name }) => ({ _id, name, checked: true }))
  const skipped = skipped_promotions.map(({ _id, name }) => ({ _id, name, checked: false }))
  // A later entry replaces an earlier one with the same `_id` but keeps its place. Applied A and B
  // with skipped B and C give A on, B off, C off.
  return [...new Map<string, Switch>([...applied, ...skipped].map((one) => [one._id, one])).values()]
}

type SkippedPromotionsProps = {
  sheet: Ref<SheetHandle>
  document: Document
  color: string
  isBusy: boolean
  onPressApply: (chosen: Chosen) => void
}

/** Chooses the promotions that apply to the document. */
export const SkippedPromotions = ({
  sheet,
  document,
  color: tint,
  isBusy,
  onPressApply,
}: SkippedPromotionsProps) => {
  const { height } = useWindowDimensions()
  const { promotions, skipped_promotions, skip_promos } = document
  // The identity of this object stands for the document's present state. Without the memo, each
  // render would make a new one and the draft would be lost at once.
  const known = useMemo(
    () => ({ all: !skip_promos, each: switchesOf({ promotions, skipped_promotions }) }),
    [promotions, skipped_promotions, skip_promos],
  )
  // Changes that aren't applied yet stay until the promotions of the document change.
  const [turned, setTurned] = useState({ from: known, to: known })
  // A draft based on an older state is passed over during the render itself, so outdated switches
  // are never drawn and no effect has to reset them.
  const { all, each } = turned.from === known ? turned.to : known
  const turn = (to: typeof known) => setTurned({ from: known, to })

  // Sends the main switch inverted, and only the promotions that are off. Turning the main switch
  // off also turns off each promotion, so then the whole list is sent as skipped.
  const apply = () =>
    onPressApply({
      skip_promos: !all,
      skipped_promotions: each.filter(({ checked }) => !checked).map(({ _id, name }) => ({ _id, name })),
    })

  return (
    <BottomSheet id="SKIPPED_PROMOTIONS" ref={sheet} gestureEnabled containerStyle={{ height: height * 0.7 }}>
      <Row
        name={translate("salesOrderCartScreen.applyAllPromotions")}
        isOn={all}
        onPress={() => turn({ all: !all, each: each.map((one) => ({ ...one, checked: !all })) })}
      />
      <View style={[styles.divider, { backgroundColor: tint }]} />
      <SheetScrollView>
        {each.map((one) => (
          <Row
            key={one._id}
            name={one.name}
            isOn={one.checked}
            disabled={!all}
            onPress={() =>
              turn({
                all,
                each: each.map((other) => (other === one ? { ...one, checked: !one.checked } : other)),
              })
            }
          />
        ))}
      </SheetScrollView>
      <Button tx="common.apply" color={tint} isBusy={isBusy} onPress={apply} style={styles.apply} />
    </BottomSheet>
  )
}

type RowProps = { name: string; isOn: boolean; disabled?: boolean; onPress: () => void }

/**
 * The whole row is one switch for screen readers, so its state is given by `aria-checked` and not
 * only by the drawn mark.
 */
const Row = ({ name, isOn, disabled, onPress }: RowProps) => (
  <Pressable
    role="switch"
    aria-checked={isOn}
    aria-label={name}
    disabled={disabled}
    onPress={onPress}
    style={[styles.row, disabled && styles.off]}
  >
    <Text style={styles.name}>{name}</Text>
    <SwitchMark isOn={isOn} />
  </Pressable>
)

const styles = StyleSheet.create({
  row: { flexDirection: "row", alignItems: "center", gap: 12, minHeight: 56, paddingHorizontal: 16 },
  off: { opacity: 0.5 },
  name: { flex: 1, fontFamily: typography.primary, fontSize: 16, lineHeight: 23 },
  divider: { width: 64, height: 3, marginHorizontal: 16, borderRadius: 2, backgroundColor: color.line },
  apply: { margin: 16 },
})

import { StyleSheet, useWindowDimensions, View } from "react-native"
import { BottomSheet, SheetManager } from "../../../components/bottom-sheet"
import { Pressable } from "../../../components/pressable"
import { RadioMark } from "../../../components/radio-button"
import { Text } from "../../../components/text"
import type { TxKey } from "../../../i18n"
import { color } from "../../../theme"

const id = "loginTypePickerActionSheet"
export const openEnvironmentSheet = () => SheetManager.show(id)

export const PRODUCTION = 1
export const SANDBOX = 2
const environments: readonly { id: number; name: TxKey }[] = [
  { id: PRODUCTION, name: "loginScreen.production" },
  { id: SANDBOX, name: "loginScreen.sandbox" },
]

type EnvironmentSheetProps = {
  /** The chosen environment. Without one, the sign-in goes to production. */
  chosen?: number
  onChoose: (environment?: number) => void
  tint: string
}

export const EnvironmentSheet = ({ chosen, onChoose, tint }: EnvironmentSheetProps) => {
  const { height } = useWindowDimensions()
  return (
    <BottomSheet id={id} gestureEnabled containerStyle={{ height, backgroundColor: color.light }}>
      <View style={styles.rows}>
        {environments.map((environment) => {
          const isChosen = environment.id === chosen
          return (
            <Pressable
              key={environment.id}
              role="radio"
              aria-checked={isChosen}
              onPress={() => onChoose(isChosen ? undefined : environment.id)}
              style={styles.row}
            >
              <Text tx={environment.name} numberOfLines={2} style={styles.name} />
              <RadioMark selected={isChosen} color={tint} />
            </Pressable>
          )
        })}
      </View>
    </BottomSheet>
  )
}

const styles = StyleSheet.create({
  rows: { padding: 16 },
  row: {
    flexDirection: "row",
    alignItems: "center",
    minHeight: 56,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: color.line,
  },
  name: { flex: 1, fontSize: 16 },
})

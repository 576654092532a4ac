import { StyleSheet, View } from "react-native"
import { SheetManager } from "../../../../components/bottom-sheet"
import { Icon } from "../../../../components/icon"
import { PickerActionSheet } from "../../../../components/picker-action-sheet"
import { Pressable } from "../../../../components/pressable"
import { Text } from "../../../../components/text"
import { translate } from "../../../../i18n"
import type { RootStore } from "../../../../models"
import { renderName } from "../../../../utils"
import { Section } from "../../section"

export type Reason = RootStore["salesStore"]["returnReasons"][number]

type ReturnReasonProps = {
  reasons: readonly Reason[]
  chosen: Reason | undefined
  /** The picker begins with it, since several goods are often returned for the same reason. */
  lastChosen: Reason | undefined
  onChoose: (reason: Reason | undefined) => void
  color: string
}

/** The client's reason for a return. */
export const ReturnReason = ({ reasons, chosen, lastChosen, onChoose, color }: ReturnReasonProps) => (
  <Section titleTx="salesOrderVariantsScreen.reason">
    <Pressable role="button" onPress={() => SheetManager.show("pickerActionSheet")} style={styles.row}>
      <Text style={styles.name}>
        {chosen
          ? renderName(chosen.name, chosen.local_name)
          : translate("salesOrderVariantsScreen.addReturnReason")}
      </Text>
      <View style={styles.icon}>
        <Icon type="MaterialCommunityIcons" name={chosen ? "pencil" : "plus-circle-outline"} color={color} />
      </View>
    </Pressable>
    <PickerActionSheet
      title={translate("salesOrderVariantsScreen.reason")}
      options={reasons.map((reason) => ({ ...reason, is_selected: reason._id === lastChosen?._id }))}
      color={color}
      submitBtn={([reason]) => {
        onChoose(reason)
        void SheetManager.hide("pickerActionSheet")
      }}
    />
  </Section>
)

const styles = StyleSheet.create({
  row: { flexDirection: "row", alignItems: "center", minHeight: 44 },
  name: { flex: 1, fontSize: 15 },
  icon: { width: 52, alignItems: "flex-end" },
})

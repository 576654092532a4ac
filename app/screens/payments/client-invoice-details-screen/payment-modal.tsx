import { StyleSheet, useWindowDimensions, View } from "react-native"
import { Button } from "../../../components/button"
import { Dialog } from "../../../components/dialog"
import { color } from "../../../theme"

type PaymentModalProps = {
  modalVisible: boolean
  closeModal: () => void
  cashScreen: () => void
  chequeScreen: () => void
  textColor?: string
}

/** Asks how the client pays. A tap outside the two buttons closes it. */
export const PaymentModal = ({
  modalVisible,
  closeModal,
  cashScreen,
  chequeScreen,
  textColor = color.dark,
}: PaymentModalProps) => {
  const width = useWindowDimensions().width / 2
  const look = { color: color.light, textStyle: { color: textColor }, style: { width, minHeight: 56 } }
  return (
    <Dialog isVisible={modalVisible} onDismiss={closeModal}>
      <View pointerEvents="box-none" style={styles.buttons}>
        <Button {...look} tx="clientBalanceScreen.cash" onPress={cashScreen} />
        <Button {...look} tx="clientBalanceScreen.cheque" onPress={chequeScreen} />
      </View>
    </Dialog>
  )
}

const styles = StyleSheet.create({ buttons: { gap: 16 } })

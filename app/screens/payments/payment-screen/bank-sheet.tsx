import { observer } from "mobx-react-lite"
import { useState } from "react"
import { type FlatList, StyleSheet, useWindowDimensions, View } from "react-native"
import { BottomSheet, SheetFlatList, SheetManager } from "../../../components/bottom-sheet"
import { Button } from "../../../components/button"
import { Icon } from "../../../components/icon"
import { useFromTop } from "../../../components/long-list"
import { Pressable } from "../../../components/pressable"
import { Text } from "../../../components/text"
import { TextInputSearch, useSearchIn } from "../../../components/text-input-search"
import { translate } from "../../../i18n"
import { useStores } from "../../../models"
import { color } from "../../../theme"

type Bank = { _id: string; name: string }

const bankSheetId = "BANKS"
export const showBanks = () => SheetManager.show(bankSheetId)
const close = () => void SheetManager.hide(bankSheetId)

/** Chooses the bank of a cheque. The search text and the marked bank are kept until it opens again. */
export const BankSheet = observer(function BankSheet() {
  const { salesPaymentStore } = useStores()
  const { height } = useWindowDimensions()
  const [pending, setPending] = useState<Bank>()
  const { text, setText, found } = useSearchIn(salesPaymentStore.bankListArray, ({ name }) => name ?? "")
  const list = useFromTop<FlatList>(text)
  // A bank without a name can't be recognised in the list.
  const banks = found.filter(({ name }) => name)

  const apply = () => {
    if (!pending) return
    salesPaymentStore.updateBankName(pending._id)
    salesPaymentStore.setbankName(pending.name)
    close()
  }

  return (
    <BottomSheet id={bankSheetId} gestureEnabled containerStyle={{ height: height * 0.8 }}>
      <View style={styles.bar}>
        <Button kind="plain" tx="common.cancel" onPress={close} />
        <Button
          kind="plain"
          tx="common.apply"
          color={pending ? color.primaryDarker : color.grayChateau}
          onPress={apply}
        />
      </View>
      <View style={styles.search}>
        <TextInputSearch placeholder={translate("common.search")} value={text} onChangeText={setText} />
      </View>
      <SheetFlatList
        ref={list}
        data={banks}
        keyExtractor={({ _id }) => _id}
        keyboardShouldPersistTaps="handled"
        renderItem={({ item: { _id, name } }) => {
          const isPending = _id === pending?._id
          return (
            <Pressable
              role="radio"
              aria-checked={isPending}
              onPress={() => setPending(isPending ? undefined : { _id, name })}
              style={styles.bank}
            >
              <Text style={[styles.name, isPending && styles.pending]}>{name}</Text>
              {isPending && <Icon name="checkmark" color={color.primary} />}
            </Pressable>
          )
        }}
      />
      <Button tx="common.apply" disabled={!pending} onPress={apply} style={styles.apply} />
    </BottomSheet>
  )
})

const styles = StyleSheet.create({
  bar: { flexDirection: "row", justifyContent: "space-between", paddingHorizontal: 8 },
  search: { paddingHorizontal: 16 },
  bank: {
    flexDirection: "row",
    alignItems: "center",
    minHeight: 52,
    paddingHorizontal: 16,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: color.line,
  },
  name: { flex: 1, fontSize: 16 },
  pending: { color: color.primary, fontWeight: "bold" },
  apply: { margin: 16 },
})

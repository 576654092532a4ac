import { observer } from "mobx-react-lite"
import { useState } from "react"
import { translate } from "../../../i18n"
import { useStores } from "../../../models"
import { AmountField, MeasuresScreen } from "../measures-screen"

/** The share of the client's shelves that the products of each must-stock list take. */
export const ShelfShareScreen = observer(function ShelfShareScreen() {
  const { representativeStore, shelfShareStore } = useStores()
  const { shelfShares, updateInputsValue, validateInputValue } = shelfShareStore
  const { repCanEditTotalShelfShare } = representativeStore.repData.permissions
  const [isTyping, setIsTyping] = useState(false)
  const typing = (id: string, kind: Parameters<typeof updateInputsValue>[2]) => ({
    onChange(text: string) {
      setIsTyping(true)
      updateInputsValue(text, id, kind)
    },
    onEnd(text: string) {
      validateInputValue(text, id, kind)
      setIsTyping(false)
    },
  })

  return (
    <MeasuresScreen
      titleTx="storeCheckScreen.shelfShare"
      store={shelfShareStore}
      rows={shelfShares}
      load={shelfShareStore.getShelfShares}
      forget={shelfShareStore.forgetRows}
      isTyping={isTyping}
      areReadable={shelfShareStore.validateAll}
      isAnythingMeasured={() => shelfShareStore.measured.length > 0}
      submit={shelfShareStore.submitShelfShares}
    >
      {({ _id, name, shelf_share_length, shelf_share_total_length }) => {
        const total = `${translate("auditScreen.total")} ${name}`
        return (
          <>
            <AmountField
              label={name}
              placeholder={name}
              value={shelf_share_length}
              {...typing(_id, "SHELF_SHARE_LENGTH")}
            />
            <AmountField
              label={total}
              placeholder={total}
              value={shelf_share_total_length}
              editable={repCanEditTotalShelfShare}
              {...typing(_id, "TOTAL_SHELF_SHARE_LENGTH")}
            />
          </>
        )
      }}
    </MeasuresScreen>
  )
})

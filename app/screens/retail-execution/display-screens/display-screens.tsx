import { observer } from "mobx-react-lite"
import { type TxKey, translate } from "../../../i18n"
import { type RootStore, useStores } from "../../../models"
import { AmountField, MeasuresScreen } from "../measures-screen"

type DisplayStore = RootStore["mslDisplayStore"]
type Displays = {
  titleTx: TxKey
  kind: Parameters<DisplayStore["rowsOf"]>[0]
  load: "getSecondaryDisplays" | "getCheckoutDisplays"
  submit: "submitSecondaryDisplays" | "submitCheckoutDisplays"
}

const DisplayScreen = observer(function DisplayScreen({ titleTx, kind, load, submit }: Displays) {
  const { mslDisplayStore } = useStores()
  const { rowsOf, updateInputsValue, validateInputValue } = mslDisplayStore
  return (
    <MeasuresScreen
      titleTx={titleTx}
      store={mslDisplayStore}
      rows={rowsOf(kind)}
      load={mslDisplayStore[load]}
      forget={() => mslDisplayStore.forgetRows(kind)}
      areReadable={() => mslDisplayStore.validateAll(kind)}
      isAnythingMeasured={() => rowsOf(kind).some(({ count }) => count !== "")}
      submit={mslDisplayStore[submit]}
    >
      {({ _id, name, count }) => (
        <AmountField
          label={name}
          placeholder={translate("auditScreen.total")}
          value={count}
          onChange={(text) => updateInputsValue(text, _id, kind)}
          onEnd={(text) => validateInputValue(text, _id, kind)}
        />
      )}
    </MeasuresScreen>
  )
})

/** The displays that a client has besides its shelves. */
export const SecondaryDisplayScreen = () => (
  <DisplayScreen
    titleTx="storeCheckScreen.secondaryDisplay"
    kind="SECONDARY"
    load="getSecondaryDisplays"
    submit="submitSecondaryDisplays"
  />
)

/** The displays at the client's checkout. */
export const CheckoutDisplayScreen = () => (
  <DisplayScreen
    titleTx="storeCheckScreen.checkoutDisplay"
    kind="CHECKOUT"
    load="getCheckoutDisplays"
    submit="submitCheckoutDisplays"
  />
)

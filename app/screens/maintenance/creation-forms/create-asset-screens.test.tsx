import { fireEvent, render, screen } from "@testing-library/react-native"
import { stacked } from "../../../components/navigating/testing"
import { translate } from "../../../i18n"
import { RootStoreProvider } from "../../../models"
import { Environment } from "../../../models/environment"
import { createRootStore } from "../../../models/root-store/root-store"
import { Api } from "../../../services/api"
import { CreateAssetScreen } from "./create-asset-screens"

test("a barcode that is typed on an Arabic keyboard is one that a scanner reads", () => {
  const stores = createRootStore(new Environment(new Api()))
  render(<RootStoreProvider value={stores}>{stacked({ form: CreateAssetScreen }).view}</RootStoreProvider>)
  const field = () => screen.getByLabelText(translate("assets.barcodeOptional"))
  fireEvent.changeText(field(), "٦٢٥١")
  expect(field()).toHaveDisplayValue("6251")
})

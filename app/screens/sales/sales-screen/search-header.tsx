import { memo, useState } from "react"
import { StyleSheet, View } from "react-native"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import { BackButton, HeaderIconBtn } from "../../../components/header-controls"
import { Icon } from "../../../components/icon"
import { useNavigation } from "../../../components/navigating"
import { Pressable } from "../../../components/pressable"
import { SearchInput } from "../../../components/text"
import { translate } from "../../../i18n"
import { color } from "../../../theme"

type SearchHeaderProps = {
  /** The colour of the document that is being made. */
  color: string
  /** The initial text of the field. */
  searchTerm: string
  onSearchTermChange: (text: string) => void
  /** Begins a new search without a text. */
  onClear: () => void
  showHideBarCode: () => void
  isPromotion: boolean
  /** Fetches the catalogue again. Only orders have this button. */
  _handlePressOnSync?: () => void
}

/** The search field above the catalogue. */
export const SearchHeader = memo(function SearchHeader({
  color: tint,
  searchTerm,
  onSearchTermChange,
  onClear,
  showHideBarCode,
  isPromotion,
  _handlePressOnSync,
}: SearchHeaderProps) {
  const navigation = useNavigation()
  const { top } = useSafeAreaInsets()
  const [isFilled, setIsFilled] = useState(searchTerm !== "")
  return (
    <View style={[styles.header, { paddingTop: top + 4 }]}>
      <BackButton />
      <View style={styles.box}>
        <Icon name="search" size={20} color={color.palette.grey_500} />
        <SearchInput
          placeholder={translate("common.saleSearch")}
          selectionColor={tint}
          defaultValue={searchTerm}
          onChangeText={(text) => {
            setIsFilled(text !== "")
            onSearchTermChange(text)
          }}
          style={styles.input}
        />
        {isFilled && (
          <Pressable
            role="button"
            aria-label={translate("common.clear")}
            onPress={onClear}
            style={styles.button}
          >
            <Icon name="close-circle" size={20} color={color.grayChateau} />
          </Pressable>
        )}
        <Pressable
          role="button"
          aria-label={translate("formDetails.scanBarcode")}
          onPress={showHideBarCode}
          style={styles.button}
        >
          <Icon type="MaterialCommunityIcons" name="barcode-scan" size={24} color={tint} />
        </Pressable>
      </View>
      {isPromotion &&
        HeaderIconBtn(
          () => navigation.navigate("allPromotionsList", { screenColor: tint, promotions: [] }),
          "gift-outline",
          "Ionicons",
          "RIGHT",
          { color: tint, fontSize: 26 },
          translate("salesOrderScreen.promotions"),
        )}
      {_handlePressOnSync &&
        HeaderIconBtn(
          _handlePressOnSync,
          "cloud-download-outline",
          "Ionicons",
          "RIGHT",
          { color: tint, fontSize: 26 },
          translate("invoiceReturnScreen.sync"),
        )}
    </View>
  )
})

const styles = StyleSheet.create({
  header: { flexDirection: "row", alignItems: "center", paddingBottom: 4 },
  box: {
    flex: 1,
    flexDirection: "row",
    alignItems: "center",
    minHeight: 44,
    marginEnd: 12,
    paddingStart: 10,
    borderRadius: 10,
    backgroundColor: color.lightGray,
  },
  input: { flex: 1, height: 44, paddingHorizontal: 8, paddingVertical: 0, fontSize: 15 },
  button: { width: 40, height: 44, alignItems: "center", justifyContent: "center" },
})

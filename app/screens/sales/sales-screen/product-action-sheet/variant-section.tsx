import { type ComponentProps, useState } from "react"
import { StyleSheet } from "react-native"
import { Icon } from "../../../../components/icon"
import { Pressable } from "../../../../components/pressable"
import { SearchInput } from "../../../../components/text"
import { translate } from "../../../../i18n"
import { color } from "../../../../theme"
import { searchTermInValue } from "../../../../utils"
import { Section } from "../../section"
import { VariantsList } from "./variants-list"

/** The variants, with a search. If no variant matches, all are shown. */
export const VariantSection = ({ variants, ...list }: ComponentProps<typeof VariantsList>) => {
  const [search, setSearch] = useState<string>()
  const found = variants.filter(({ variant }) =>
    [variant.name, variant.local_name].some((name) => search && searchTermInValue(name ?? "", search)),
  )
  const isSearching = search !== undefined
  return (
    <Section
      titleTx="salesOrderScreen.chooseFrom"
      action={
        <>
          {isSearching && (
            <SearchInput
              autoFocus
              placeholder={translate("salesOrderVariantsScreen.variantSearch")}
              selectionColor={list.color}
              onChangeText={setSearch}
              style={styles.search}
            />
          )}
          <Pressable
            role="button"
            aria-label={translate(isSearching ? "common.close" : "salesOrderVariantsScreen.search")}
            onPress={() => setSearch(isSearching ? undefined : "")}
            style={styles.button}
          >
            <Icon name={isSearching ? "close" : "search"} color={list.color} />
          </Pressable>
        </>
      }
    >
      <VariantsList variants={found.length ? found : variants} {...list} />
    </Section>
  )
}

const styles = StyleSheet.create({
  search: {
    flex: 1,
    height: 40,
    marginStart: 8,
    paddingHorizontal: 10,
    paddingVertical: 0,
    borderRadius: 8,
    backgroundColor: color.greyBackground,
  },
  button: { width: 52, height: 44, alignItems: "flex-end", justifyContent: "center" },
})

import type { RefObject } from "react"
import { StyleSheet, useWindowDimensions, View } from "react-native"
import { BottomSheet, type SheetHandle, SheetScrollView } from "../../../../components/bottom-sheet"
import { Button } from "../../../../components/button"
import { Text } from "../../../../components/text"
import { color, typography } from "../../../../theme"

export type Promotion = { readonly _id?: string; readonly name?: string; readonly description?: string }

type ProductPromotionsProps = { sheet: RefObject<SheetHandle | null>; promotions: readonly Promotion[] }

/** The promotions for a product. They can only be read here, and are chosen in the basket. */
export const ProductPromotions = ({ sheet, promotions }: ProductPromotionsProps) => {
  const { height } = useWindowDimensions()
  return (
    <BottomSheet ref={sheet} gestureEnabled containerStyle={{ height: height * 0.65 }}>
      <View style={styles.heading}>
        <Text role="heading" tx="salesOrderScreen.promotions" style={styles.title} />
        <Button kind="plain" tx="common.close" icon="close" onPress={() => sheet.current?.hide()} />
      </View>
      <SheetScrollView>
        {promotions.map(({ _id, name, description }, index) => (
          <View key={_id ?? index} style={styles.row}>
            <Text style={styles.name}>{name}</Text>
            {!!description && <Text style={styles.description}>{description}</Text>}
          </View>
        ))}
      </SheetScrollView>
    </BottomSheet>
  )
}

const styles = StyleSheet.create({
  heading: {
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "space-between",
    paddingStart: 16,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: color.lighterGrey,
  },
  title: { fontFamily: typography.bold, fontSize: 18 },
  row: {
    gap: 2,
    padding: 16,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: color.lighterGrey,
  },
  name: { fontSize: 16, lineHeight: 23 },
  description: { fontSize: 13, lineHeight: 19, color: color.palette.grey_600 },
})

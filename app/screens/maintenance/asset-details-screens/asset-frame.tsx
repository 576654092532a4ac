import { useFocusEffect } from "@react-navigation/native"
import { observer } from "mobx-react-lite"
import { type ComponentProps, type ReactNode, useCallback, useEffect, useRef, useState } from "react"
import { StyleSheet, View } from "react-native"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import { ActionSheet } from "../../../components/action-sheet"
import type { SheetHandle } from "../../../components/bottom-sheet"
import { HeaderIconBtn } from "../../../components/header-controls"
import { useNavigation } from "../../../components/navigating"
import { ScreenHeader } from "../../../components/screen-header"
import { translate } from "../../../i18n"
import { useStores } from "../../../models"
import { color } from "../../../theme"
import { RecordDetails, RecordName } from "../record-details"
import { SalesActions } from "../sales-actions"

type AssetFrameProps = Pick<ComponentProps<typeof RecordDetails>, "sections" | "media"> & {
  title: string
  name?: string
  /** The property of the open work order that refers to this record while its screen is open. */
  mark: "assetId" | "assetUnitId"
  /** The asset or unit for a work order that is created here. */
  about: { readonly asset?: string; readonly assetUnit?: string }
  children: ReactNode
}

/** The common parts of the screens of an asset and of its unit: the details and the actions. */
export const AssetFrame = observer(function AssetFrame(props: AssetFrameProps) {
  const { title, name, mark, about, children, ...details } = props
  const navigation = useNavigation()
  const { bottom } = useSafeAreaInsets()
  const { authStore, representativeStore, serviceStore } = useStores()
  const options = useRef<Pick<SheetHandle, "show">>(null)
  // Sales documents refer to the open asset or unit: once its screen is closed, they must not.
  useEffect(() => () => serviceStore.addOrUpdateSelectedWorkOrder({ [mark]: "" }), [mark, serviceStore])
  // A notification can open the same work order again above this screen, which clears the reference.
  const [named] = useState(serviceStore.selectedWorkOrder[mark])
  useFocusEffect(
    useCallback(() => {
      if (named) serviceStore.addOrUpdateSelectedWorkOrder({ [mark]: named })
    }, [named, mark, serviceStore]),
  )

  const canCreate = authStore.isLoginAsAdmin || representativeStore.repData.permissions.repCanCreateWorkorder
  return (
    <View style={styles.screen}>
      <ScreenHeader title={title} isTitleCentered>
        {canCreate &&
          HeaderIconBtn(() => options.current?.show(), "dots-horizontal", "MaterialCommunityIcons", "RIGHT")}
      </ScreenHeader>
      <RecordName>{name}</RecordName>
      <RecordDetails {...details} roomBelow={96} />
      <SalesActions bottom={bottom} />
      {children}
      <ActionSheet
        actionSheetRef={options}
        options={[translate("workOrders.createWorkOrder"), translate("common.cancel")]}
        cancelButtonIndex={1}
        destructiveButtonIndex={1}
        onPress={(index) => index === 0 && navigation.navigate("createWorkOrderScreen", about)}
      />
    </View>
  )
})

const styles = StyleSheet.create({ screen: { flex: 1, backgroundColor: color.background } })

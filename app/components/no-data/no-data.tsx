import type { ReactElement } from "react"
import {
  Image,
  type RefreshControlProps,
  ScrollView,
  type StyleProp,
  StyleSheet,
  type TextStyle,
  useWindowDimensions,
  type ViewStyle,
} from "react-native"
import { translate } from "../../i18n"
import { color, typography } from "../../theme"
import { Text } from "../text"

export const noDataPresets = {
  default: { backgroundColor: color.light },
} satisfies Record<string, ViewStyle>

type NoDataProps = {
  noDataText?: string | null
  /** Whether the back office couldn't be reached, so that there may be records all the same. */
  isUnknown?: boolean
  /** Shows the empty box above the message. */
  withImage?: boolean
  /** Says below the message that the client list is being refreshed. Only with the picture. */
  showSubTitle?: boolean
  preset?: keyof typeof noDataPresets
  viewStyle?: StyleProp<ViewStyle>
  backgroundColor?: string
  textStyle?: StyleProp<TextStyle>
  scrollEnabled?: boolean
  refreshControl?: ReactElement<RefreshControlProps>
}

/** What an empty list shows. It can be pulled to refresh, like the list itself. */
export const NoData = ({
  noDataText,
  isUnknown,
  withImage,
  showSubTitle = true,
  preset = "default",
  viewStyle,
  backgroundColor = color.light,
  textStyle,
  scrollEnabled = true,
  refreshControl,
}: NoDataProps) => {
  const side = useWindowDimensions().width / 4
  const message = isUnknown ? translate("netInfo.poorConnection") : (noDataText ?? translate("common.noData"))
  return (
    <ScrollView
      style={[noDataPresets[preset], viewStyle, { backgroundColor }]}
      contentContainerStyle={styles.content}
      showsVerticalScrollIndicator={false}
      scrollEnabled={scrollEnabled}
      refreshControl={refreshControl}
    >
      {withImage ? (
        <>
          <Image
            source={require("./empty-box.png")}
            style={{ width: side, height: side }}
            resizeMode="contain"
          />
          <Text style={styles.underPicture}>
            {message}
            {showSubTitle && (
              <>
                {"\n"}
                <Text tx="searchScreen.refreshClientList" style={[styles.underPicture, styles.subTitle]} />
              </>
            )}
          </Text>
        </>
      ) : (
        <Text style={[styles.message, textStyle]}>{message}</Text>
      )}
    </ScrollView>
  )
}

const styles = StyleSheet.create({
  content: { flexGrow: 1, alignItems: "center", justifyContent: "center", padding: 16 },
  message: { fontSize: 16, color: color.dark, textAlign: "center" },
  underPicture: { fontFamily: typography.thin, fontSize: 20, color: color.dim, textAlign: "center" },
  subTitle: { fontSize: 15 },
})

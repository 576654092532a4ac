import { observer } from "mobx-react-lite"
import type { ComponentProps, ReactNode } from "react"
import { SectionList, StyleSheet, View } from "react-native"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import { Icon } from "../../../components/icon"
import { IconButton } from "../../../components/icon-button"
import { Loading } from "../../../components/loading"
import { Motion } from "../../../components/motion"
import { Pressable } from "../../../components/pressable"
import { RoundButton } from "../../../components/round-button"
import { ScreenHeader } from "../../../components/screen-header"
import { Text } from "../../../components/text"
import { type TxKey, translate } from "../../../i18n"
import { useStores } from "../../../models"
import { color, palette } from "../../../theme"
import { rssiToString } from "../../../utils"
import { type Device, type FoundDevice, usePrinters } from "./use-printers"

const signalColors = {
  H: palette.green,
  M: palette.orangeDarker,
  L: palette.red,
  U: palette.red,
  K: palette.grayChateau,
} as const

/** Searches for the receipt printer, connects, tests and unpairs it. */
export const FoundDevices = observer(function FoundDevices() {
  const { activeDevicesAddress, isSending } = useStores().bluetoothManger
  const { bottom } = useSafeAreaInsets()
  const { paired, found, isScanning, isConnecting, scan, connect, unpair, testPrint } = usePrinters()

  const renderPaired = (device: Device) => {
    const isActive = device.address === activeDevicesAddress
    return (
      <Row device={device} tint={isActive ? palette.salesTransferLoad : undefined}>
        {isActive && (
          <Action
            icon="printer"
            tx="bluetooth.print"
            device={device}
            disabled={isSending}
            onPress={testPrint}
          />
        )}
        <Action icon="link-off" tx="bluetooth.unpair" device={device} onPress={() => unpair(device)} />
        <Action
          icon="bluetooth-connect"
          tx="bluetooth.connect"
          device={device}
          onPress={() => connect(device)}
        />
      </Row>
    )
  }
  const renderFound = (device: FoundDevice) => {
    const signal = rssiToString(device.rssi)
    return (
      <Pressable role="button" onPress={() => connect(device)}>
        <Row device={device}>
          <Text style={styles.signal}>
            {`${translate("bluetooth.signal")} `}
            <Text style={[styles.signal, { color: signalColors[signal] }]}>
              {translate(`bluetooth.${signal}`)}
            </Text>
          </Text>
        </Row>
      </Pressable>
    )
  }

  return (
    <View style={styles.screen}>
      <ScreenHeader titleTx="bluetooth.bluetoothManger">
        <RoundButton
          icon="search"
          label={translate("bluetooth.search")}
          disabled={isScanning}
          onPress={scan}
          style={[styles.scan, { backgroundColor: isScanning ? color.disabled : palette.salesTransferLoad }]}
        />
      </ScreenHeader>
      <View style={styles.content}>
        <SectionList<
          FoundDevice,
          { title: string; isRunning?: boolean; row: (device: FoundDevice) => ReactNode }
        >
          sections={[
            { title: translate("bluetooth.pairedDevices"), data: paired, row: renderPaired },
            {
              title: `${translate("bluetooth.available")} (${found.length})`,
              data: found,
              row: renderFound,
              isRunning: isScanning,
            },
          ]}
          keyExtractor={({ address }) => address}
          renderSectionHeader={({ section: { title, isRunning } }) => (
            <View style={styles.heading}>
              <Text role="heading" style={styles.title}>
                {title}
              </Text>
              {isRunning && (
                <Motion name="rotate" cycleMs={2000}>
                  <Icon type="EvilIcons" name="spinner" />
                </Motion>
              )}
            </View>
          )}
          renderItem={({ item, section }) => <>{section.row(item)}</>}
          stickySectionHeadersEnabled={false}
          contentContainerStyle={{ paddingBottom: 24 + bottom }}
        />
        <Loading
          modalVisible={isConnecting}
          animation="bounceIn"
          iconType="MaterialCommunityIcons"
          iconName="bluetooth"
          translateKey="bluetooth.connecting"
        />
      </View>
    </View>
  )
})

const Row = ({ device, tint, children }: { device: Device; tint?: string; children: ReactNode }) => (
  <View style={styles.row}>
    <View style={styles.texts}>
      <Text style={[styles.name, tint ? { color: tint } : null]}>
        {device.name || translate("bluetooth.noName")}
      </Text>
      <Text style={[styles.address, tint ? { color: tint } : null]}>{device.address}</Text>
    </View>
    {children}
  </View>
)

type ActionProps = Pick<ComponentProps<typeof IconButton>, "icon" | "disabled" | "onPress"> & {
  tx: TxKey
  device: Device
}
const Action = ({ tx, device, ...rest }: ActionProps) => (
  <IconButton type="MaterialCommunityIcons" label={`${translate(tx)} ${device.name}`} {...rest} />
)

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: color.background },
  content: { flex: 1 },
  scan: { marginEnd: 16 },
  heading: { flexDirection: "row", alignItems: "center", gap: 8, minHeight: 48, paddingHorizontal: 16 },
  title: { fontSize: 15, color: color.grey_600 },
  row: {
    flexDirection: "row",
    alignItems: "center",
    minHeight: 64,
    paddingVertical: 8,
    paddingHorizontal: 16,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: color.line,
  },
  texts: { flex: 1 },
  name: { fontSize: 16, fontWeight: "bold" },
  address: { fontSize: 13 },
  signal: { flexShrink: 1, fontSize: 13, textAlign: "center" },
})

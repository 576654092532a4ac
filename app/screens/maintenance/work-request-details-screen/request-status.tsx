import { StyleSheet, View } from "react-native"
import { Icon } from "../../../components/icon"
import { Text } from "../../../components/text"
import { color, tailwindPalette, typography } from "../../../theme"

const grey = tailwindPalette.trueGray[450]
const looks = {
  pending: { icon: "hourglass-outline", ink: grey, line: color.line, ground: color.light, more: "..." },
  rejected: { icon: "ban", ink: "#c82b2b", line: "#dd4040", ground: color.light, more: "" },
  approved: { icon: "checkmark-circle", ink: color.light, line: "#47bc84", ground: "#47bc84", more: "" },
} as const

const isKnown = (status: string): status is keyof typeof looks => Object.hasOwn(looks, status)

export const RequestStatus = ({ status = "" }: { status?: string }) => {
  const isFilled = status === "approved"
  const look = isKnown(status) ? looks[status] : undefined
  const ink = { color: look?.ink ?? grey }
  return (
    <View style={[styles.block, look && { backgroundColor: look.ground, borderColor: look.line }]}>
      <Text tx="workRequests.requestStatus" style={[styles.label, isFilled && ink]} />
      {look && <Icon name={look.icon} size={20} color={look.ink} />}
      <Text style={[styles.status, ink]}>
        {isKnown(status) ? <Text tx={`workRequests.${status}`} style={[styles.status, ink]} /> : status}
        {look?.more}
      </Text>
    </View>
  )
}

const styles = StyleSheet.create({
  block: {
    flexDirection: "row",
    alignItems: "center",
    gap: 6,
    minHeight: 52,
    paddingHorizontal: 16,
    borderTopWidth: 1,
    borderBottomWidth: 1,
    borderColor: color.line,
    backgroundColor: color.light,
  },
  label: { flex: 1, fontSize: 15, lineHeight: 22 },
  status: { fontFamily: typography.bold, fontSize: 15, lineHeight: 22 },
})

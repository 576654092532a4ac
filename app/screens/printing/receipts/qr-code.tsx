import { View } from "react-native"
import Svg, { Path } from "react-native-svg"
import { encode } from "uqr"

/** A text as a QR code, in the middle of the paper. */
export const QrCode = ({ text, size }: { text: string; size: number }) => {
  const { data, size: modules } = encode(text, { ecc: "M", border: 2 })
  const squares = data.flatMap((row, y) => row.map((isDark, x) => (isDark ? `M${x} ${y}h1v1h-1z` : "")))
  return (
    <View style={{ height: size, alignItems: "center" }}>
      <Svg width={size} height={size} viewBox={`0 0 ${modules} ${modules}`}>
        <Path d={squares.join("")} fill="black" />
      </Svg>
    </View>
  )
}

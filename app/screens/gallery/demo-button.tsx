import { Pressable } from "react-native"
import { Text } from "../../components/text"
import { color, typography } from "../../theme"

export const DemoButton = ({ title, onPress }: { title: string; onPress: () => void }) => (
  <Pressable
    role="button"
    onPress={onPress}
    style={{ minHeight: 48, justifyContent: "center", borderRadius: 8, backgroundColor: color.primary }}
  >
    <Text style={{ color: color.light, fontFamily: typography.thin, textAlign: "center" }}>{title}</Text>
  </Pressable>
)

import { StyleSheet } from "react-native"
import { Button } from "../../components/button"
import { shadows } from "../../theme"

/** A button over a list that opens the form for a new record. */
export const CreateButton = ({ onPress }: { onPress: () => unknown }) => (
  <Button tx="workRequests.create" icon="add" onPress={onPress} style={styles.create} />
)

const styles = StyleSheet.create({
  create: {
    position: "absolute",
    end: 16,
    bottom: 20,
    paddingHorizontal: 20,
    borderRadius: 24,
    boxShadow: shadows.floating,
  },
})

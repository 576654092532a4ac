import { Component, type ReactNode } from "react"
import { Pressable, StyleSheet } from "react-native"
import { reportError } from "../../platform/crash-reporter"
import { color, typography } from "../../theme"
import { NoticeScreen } from "../notice-screen"
import { Text } from "../text"

/** Keeps the application open when a screen can't be drawn. React tells this only to classes. */
export class ScreenGuard extends Component<{ name: string; children: ReactNode }> {
  override state = { hasFailed: false }
  static getDerivedStateFromError = () => ({ hasFailed: true })

  override componentDidCatch(error: Error) {
    reportError(`showing "${this.props.name}"`, error)
  }

  override render() {
    if (!this.state.hasFailed) return this.props.children
    return (
      <NoticeScreen icon="warning-outline">
        <Text role="alert" tx="common.errorOccurredTryAgain" style={styles.text} />
        <Pressable role="button" onPress={() => this.setState({ hasFailed: false })} style={styles.button}>
          <Text tx="mapViewScreen.pleaseTryAgain" style={styles.buttonText} />
        </Pressable>
      </NoticeScreen>
    )
  }
}

const styles = StyleSheet.create({
  text: { textAlign: "center" },
  button: {
    justifyContent: "center",
    minHeight: 48,
    paddingHorizontal: 24,
    borderRadius: 8,
    backgroundColor: color.carrotOrange,
  },
  buttonText: { fontFamily: typography.bold, color: color.primaryWhite },
})

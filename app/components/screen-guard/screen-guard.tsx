/*
 * Renders its children until one of them throws while rendering. The error is then reported under
 * the screen's `name`, and a notice takes the children's place until its button clears the flag
 * and they are mounted anew.
 */
import { Component, type ReactNode } from "react"
import { reportError } from "../../platform/crash-reporter"
import { Button } from "../button"
import { NoticeScreen } from "../notice-screen"
import { Text } from "../text"

/** Shows a message in place of a screen that fails to render. React supports this only in classes. */
export class ScreenGuard extends Component<{ name: string; children: ReactNode }> {
  override state = { hasFailed: false }
  /**
   * React merges this into the state before rendering again, so `render` doesn't return the
   * failing children.
   */
  static getDerivedStateFromError = () => ({ hasFailed: true })

  override componentDidCatch(error: Error) {
    reportError(`showing "${this.props.name}"`, error)
  }

  override render() {
    if (!this.state.hasFailed) return this.props.children
    return (
      <NoticeScreen icon="warning-outline">
        <Text role="alert" tx="common.errorOccurredTryAgain" style={centred} />
        <Button tx="mapViewScreen.pleaseTryAgain" onPress={() => this.setState({ hasFailed: false })} />
      </NoticeScreen>
    )
  }
}

const centred = { textAlign: "center" } as const

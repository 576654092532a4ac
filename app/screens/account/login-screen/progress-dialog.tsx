import { useKeepAwake } from "expo-keep-awake"
import { observer } from "mobx-react-lite"
import { translate } from "../../../i18n"
import { useStores } from "../../../models"
import type { LoginStep } from "../../../models/auth-store/progress"
import { color } from "../../../theme"
import { readableFailure } from "../../../utils"
import { ModalAlert } from "../modal-alert"

const withoutCount = ["idle", "validating", "preparedAccount", "done"]

/**
 * The failure as a message for the user. The error may begin with the name of the failed call, which is left
 * out. If the reason is unknown, the message says what the current step couldn't fetch.
 */
const explained = (error: string, step: LoginStep) => {
  if (error === "unauthorized") return translate("loginScreen.wrongCredintials")
  const kind = error.replace(/^error (in|fetch) .* /i, "")
  const { message } = readableFailure(kind)
  const anyFailure = translate("common.errorOccurredTryAgain")
  const isExplained = message !== anyFailure && (message !== kind || kind === error)
  if (isExplained) return message
  const what = translate(`loginScreen.needed.${step}`, { defaultValue: "" })
  return what ? translate("loginScreen.notFetched", { what }) : anyFailure
}

/** When the screen of an iPhone turns off, the requests stop: the sign-in would fail, and begin anew. */
const ScreenKeptOn = () => {
  useKeepAwake(undefined, { suppressDeactivateWarnings: true })
  return null
}

export const ProgressDialog = observer(function ProgressDialog(props: {
  isVisible: boolean
  onDismiss: () => void
}) {
  const { error, isError, isLoading, loginStatus, loginStepsMessage, progressCount } = useStores().authStore
  if (loginStatus === "hideModal") return null
  return (
    <>
      {isLoading && <ScreenKeptOn />}
      <ModalAlert
        isVisible={props.isVisible}
        backdropOpacity={0.7}
        onBackdropPress={() => isError && props.onDismiss()}
        showTitle
        title={translate(`loginScreen.${loginStatus}`, { defaultValue: "" })}
        isError={isError}
        message={
          isError
            ? explained(error, loginStepsMessage)
            : translate(`loginScreen.${loginStepsMessage}`, { defaultValue: "" })
        }
        messageFontColor={color.palette.cinnabar}
        isProgress={withoutCount.includes(loginStepsMessage) ? -1 : 0}
        progressCount={progressCount}
        btnTitle={translate("loginScreen.alertButtonTitle")}
      />
    </>
  )
})

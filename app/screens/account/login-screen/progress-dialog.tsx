import { useKeepAwake } from "expo-keep-awake"
import { observer } from "mobx-react-lite"
import { translate } from "../../../i18n"
import { useStores } from "../../../models"
import { color } from "../../../theme"
import { readableFailure } from "../../../utils"
import { ModalAlert } from "../modal-alert"

const withoutCount = ["idle", "validating", "preparedAccount", "done"]

/** In the person's words. What failed may stand in front of the kind of the problem; it tells him nothing. */
const explained = (error: string) => {
  if (error === "unauthorized") return translate("loginScreen.wrongCredintials")
  const kind = error.replace(/^error (in|fetch) .* /i, "")
  const { message } = readableFailure(kind)
  return message === kind && kind !== error ? translate("common.errorOccurredTryAgain") : message
}

/** An iPhone whose screen goes dark lets nothing go on: the sign-in would fail, and begin anew. */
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
          isError ? explained(error) : translate(`loginScreen.${loginStepsMessage}`, { defaultValue: "" })
        }
        messageFontColor={color.palette.cinnabar}
        isProgress={withoutCount.includes(loginStepsMessage) ? -1 : 0}
        progressCount={progressCount}
        btnTitle={translate("loginScreen.alertButtonTitle")}
      />
    </>
  )
})

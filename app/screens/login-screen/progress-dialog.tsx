/*
 * Shows how far signing in has come, or why it failed, as told by the auth store. Being an
 * observer, it is drawn again as the store's values change.
 */
import { observer } from "mobx-react-lite"
import { ModalAlert } from "../../components/modal-alert"
import { translate } from "../../i18n"
import { useStores } from "../../models"
import { color } from "../../theme"

/**
 * In these steps the dialog gets -1 as its progress instead of 0.
 */
const withoutCount = ["idle", "validating", "preparedAccount", "done"]

/** In the person's words. What the back office itself says is shown as it is; the rest comes as the kind of a problem. */
const explained = (error: string) => {
  // The order matters, since the last test would also match these kinds. Text of only lower-case
  // letters and hyphens becomes the general message, as does an empty one; a sentence with spaces
  // is shown unchanged.
  if (/(cannot-connect|timeout)$/.test(error)) return translate("netInfo.poorConnection")
  if (error === "unauthorized") return translate("loginScreen.wrongCredintials")
  return /^[a-z-]*$/.test(error) ? translate("common.errorOccurredTryAgain") : error
}

export const ProgressDialog = observer(function ProgressDialog(props: {
  isVisible: boolean
  onDismiss: () => void
}) {
  const { error, isError, loginStatus, loginStepsMessage, progressCount } = useStores().authStore
  // The store can hide the dialog even while `isVisible` is true.
  if (loginStatus === "hideModal") return null
  return (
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
  )
})

/*
 * Checks which message each decision leads to, and that only a recommended update can be
 * dismissed.
 */
import { render, screen } from "@testing-library/react-native"
import { en } from "../../../i18n/en"
import { VersionController } from "./version-controller"

const { Dismiss, openStore, recommendedMessage, updateMessage } = en.mapViewScreen
/**
 * Months count from 0, so 2 is March.
 */
const expiresOn = new Date(2027, 2, 5, 12).getTime()

// The last row leaves `expired` out: severity alone must not open the dialog.
test.each([
  [{ expired: true, isSevere: false }, updateMessage],
  [{ expired: false, isSevere: true }, `${recommendedMessage}05/03/2027`],
  [{ expired: false, isSevere: false }, undefined],
  [{ isSevere: true }, undefined],
])("a version that is %j", (decision, message) => {
  render(<VersionController {...decision} expiresOn={expiresOn} />)
  if (message) expect(screen.getByText(message)).toBeOnTheScreen()
  else expect(screen.queryByText(openStore)).toBeNull()
  // Holds for rows without a dialog too.
  expect(Boolean(screen.queryByText(Dismiss))).toBe(message !== undefined && !decision.expired)
})

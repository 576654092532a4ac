import { NativeModule, requireOptionalNativeModule } from "expo"

declare class PositionSource extends NativeModule {
  isSimulated(): Promise<boolean>
}

declare class PhoneSettings extends NativeModule<{ locationProvidersChanged(): void }> {
  isTimeAutomatic(): Promise<boolean>
  isAutomaticTimeZone(): Promise<boolean>
  backgroundLocationLabel(): Promise<string | null>
  hasPositionServices(): Promise<boolean>
  forgetWebPages(): Promise<void>
}

/** Our own module for Android, in `modules/phone-settings`. iOS doesn't tell applications these settings. */
export const phoneSettings = requireOptionalNativeModule<PhoneSettings>("PhoneSettings")

/** Our own module for iPhones, in `modules/position-source`. Android marks each simulated position itself. */
export const positionSource = requireOptionalNativeModule<PositionSource>("PositionSource")

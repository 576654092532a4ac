import { NativeModule, requireOptionalNativeModule } from "expo"

declare class PhoneSettings extends NativeModule<{ locationProvidersChanged(): void }> {
  isTimeAutomatic(): Promise<boolean>
  isAutomaticTimeZone(): Promise<boolean>
  backgroundLocationLabel(): Promise<string | null>
}

/** Our own module for Android, in `modules/phone-settings`. iOS keeps these settings to itself. */
export const phoneSettings = requireOptionalNativeModule<PhoneSettings>("PhoneSettings")

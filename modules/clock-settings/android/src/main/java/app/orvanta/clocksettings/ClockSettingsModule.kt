package app.orvanta.clocksettings

import android.provider.Settings
import expo.modules.kotlin.exception.Exceptions
import expo.modules.kotlin.modules.Module
import expo.modules.kotlin.modules.ModuleDefinition

/** Tells whether the phone sets its clock and its time zone by itself. */
class ClockSettingsModule : Module() {
  private val resolver
    get() = (appContext.reactContext ?: throw Exceptions.ReactContextLost()).contentResolver

  private fun isOn(setting: String) = Settings.Global.getInt(resolver, setting) == 1

  override fun definition() = ModuleDefinition {
    Name("ClockSettings")

    AsyncFunction("isTimeAutomatic") { isOn(Settings.Global.AUTO_TIME) }

    AsyncFunction("isAutomaticTimeZone") { isOn(Settings.Global.AUTO_TIME_ZONE) }
  }
}

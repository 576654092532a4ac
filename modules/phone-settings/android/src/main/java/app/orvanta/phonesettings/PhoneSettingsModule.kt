package app.orvanta.phonesettings

import android.content.BroadcastReceiver
import android.content.Context
import android.content.Intent
import android.content.IntentFilter
import android.content.pm.PackageManager
import android.location.LocationManager
import android.os.Build
import android.provider.Settings
import android.webkit.CookieManager
import android.webkit.WebStorage
import expo.modules.kotlin.exception.Exceptions
import expo.modules.kotlin.functions.Queues
import expo.modules.kotlin.modules.Module
import expo.modules.kotlin.modules.ModuleDefinition

private const val LOCATION_PROVIDERS_CHANGED = "locationProvidersChanged"

/** The phone's settings for clock and location, where no package reads them. */
class PhoneSettingsModule : Module() {
  private val context: Context
    get() = appContext.reactContext ?: throw Exceptions.ReactContextLost()

  private fun isOn(setting: String) = Settings.Global.getInt(context.contentResolver, setting) == 1

  private val providersReceiver = object : BroadcastReceiver() {
    override fun onReceive(context: Context, intent: Intent) {
      sendEvent(LOCATION_PROVIDERS_CHANGED)
    }
  }

  /** Where the receiver is registered. */
  private var observed: Context? = null

  private fun observe() {
    val filter = IntentFilter(LocationManager.PROVIDERS_CHANGED_ACTION)
    if (Build.VERSION.SDK_INT >= Build.VERSION_CODES.TIRAMISU) {
      context.registerReceiver(providersReceiver, filter, Context.RECEIVER_NOT_EXPORTED)
    } else {
      context.registerReceiver(providersReceiver, filter)
    }
    observed = context
  }

  private fun stopObserving() {
    observed?.unregisterReceiver(providersReceiver)
    observed = null
  }

  override fun definition() = ModuleDefinition {
    Name("PhoneSettings")

    Events(LOCATION_PROVIDERS_CHANGED)

    OnStartObserving { observe() }

    OnStopObserving { stopObserving() }

    // A restart doesn't remove the listeners, and a receiver that is left behind would crash the application.
    OnDestroy { stopObserving() }

    AsyncFunction<Boolean>("isTimeAutomatic") { isOn(Settings.Global.AUTO_TIME) }

    AsyncFunction<Boolean>("isAutomaticTimeZone") { isOn(Settings.Global.AUTO_TIME_ZONE) }

    // Positions come from Google's services. On a phone without them every request would time out.
    AsyncFunction<Boolean>("hasPositionServices") {
      try {
        context.packageManager.getApplicationInfo("com.google.android.gms", 0).enabled
      } catch (missing: PackageManager.NameNotFoundException) {
        false
      }
    }

    AsyncFunction("forgetWebPages") {
      WebStorage.getInstance().deleteAllData()
      CookieManager.getInstance().removeAllCookies(null)
    }.runOnQueue(Queues.MAIN)

    // This phone's name for the choice that allows location at all times. Older phones have no such choice.
    AsyncFunction<String?>("backgroundLocationLabel") {
      if (Build.VERSION.SDK_INT >= Build.VERSION_CODES.R) {
        context.packageManager.backgroundPermissionOptionLabel.toString()
      } else {
        null
      }
    }
  }
}

import CoreLocation
import ExpoModulesCore

/// Where the phone's latest position comes from, which the position package doesn't tell on an iPhone.
public class PositionSourceModule: Module {
  public func definition() -> ModuleDefinition {
    Name("PositionSource")

    AsyncFunction("isSimulated") { () -> Bool in
      return CLLocationManager().location?.sourceInformation?.isSimulatedBySoftware ?? false
    }.runOnQueue(.main)
  }
}

import CoreLocation
import ExpoModulesCore

/// Whether the latest position is simulated, which the position package doesn't report on an iPhone.
public class PositionSourceModule: Module {
  public func definition() -> ModuleDefinition {
    Name("PositionSource")

    AsyncFunction("isSimulated") { () -> Bool in
      return CLLocationManager().location?.sourceInformation?.isSimulatedBySoftware ?? false
    }.runOnQueue(.main)
  }
}

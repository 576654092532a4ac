import ExpoModulesCore

/// What `NetworkPackage.kt` does on Android. All HTTP sessions with usual settings take the shared cache.
public class NetworkSettings: ExpoAppDelegateSubscriber {
  /// Runs before anything asks for a session.
  public func subscriberDidRegister() {
    // The usual one writes answers to the disk: tokens and clients would lie there unencrypted.
    URLCache.shared = URLCache(memoryCapacity: 0, diskCapacity: 0)
  }
}

import ExpoModulesCore

/// Like `NetworkPackage.kt` on Android. All HTTP sessions with default settings use the shared cache.
public class NetworkSettings: ExpoAppDelegateSubscriber {
  /// Runs before the first session is made.
  public func subscriberDidRegister() {
    // The default cache writes answers to the disk: tokens and clients would lie there unencrypted.
    URLCache.shared = URLCache(memoryCapacity: 0, diskCapacity: 0)
  }
}

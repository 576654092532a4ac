package app.orvanta.phonesettings

import android.app.Application
import android.content.Context
import com.facebook.react.modules.network.OkHttpClientProvider
import expo.modules.core.interfaces.ApplicationLifecycleListener
import expo.modules.core.interfaces.Package
import java.io.File
import java.util.concurrent.TimeUnit
import okhttp3.Cache
import okhttp3.ConnectionPool
import okhttp3.Dispatcher
import okhttp3.Protocol

private const val CACHE_BYTES = 10L * 1024 * 1024

/** How the application talks to its back office. The build finds this class by the end of its file's name. */
class NetworkPackage : Package {
  override fun createApplicationLifecycleListeners(context: Context): List<ApplicationLifecycleListener> =
    listOf(
      object : ApplicationLifecycleListener {
        override fun onCreate(application: Application) {
          // One for all HTTP clients: two caches in the same folder spoil each other.
          val cache = Cache(File(application.cacheDir, "http-cache"), CACHE_BYTES)
          OkHttpClientProvider.setOkHttpClientFactory {
            OkHttpClientProvider.createClientBuilder()
              .cache(cache)
              // A connection that died in a spot without signal is closed with the request that gives up on it.
              // HTTP/2 would keep it, and every later request would hang on it for minutes.
              .protocols(listOf(Protocol.HTTP_1_1))
              // Five questions that nobody answers, as many as usually go out at once, would hold up all others.
              .dispatcher(Dispatcher().apply { maxRequestsPerHost = 20 })
              .connectionPool(ConnectionPool(5, 30, TimeUnit.SECONDS))
              // Where a host's first address doesn't answer, there is time left for the second.
              .connectTimeout(15, TimeUnit.SECONDS)
              .build()
          }
        }
      },
    )
}

package app.orvanta.phonesettings

import android.app.Application
import android.content.Context
import com.facebook.react.modules.network.OkHttpClientProvider
import expo.modules.core.interfaces.ApplicationLifecycleListener
import expo.modules.core.interfaces.Package
import java.util.concurrent.TimeUnit
import okhttp3.ConnectionPool
import okhttp3.Dispatcher
import okhttp3.Protocol

/** How the application talks to its back office. The build finds this class by the end of its file's name. */
class NetworkPackage : Package {
  override fun createApplicationLifecycleListeners(context: Context): List<ApplicationLifecycleListener> =
    listOf(
      object : ApplicationLifecycleListener {
        override fun onCreate(application: Application) {
          // React Native's own client has a cache on the disk: tokens and clients would lie there unencrypted.
          OkHttpClientProvider.setOkHttpClientFactory {
            OkHttpClientProvider.createClientBuilder()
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

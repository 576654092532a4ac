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

/** The HTTP client for the back office. The build finds this class by the end of its file's name. */
class NetworkPackage : Package {
  override fun createApplicationLifecycleListeners(context: Context): List<ApplicationLifecycleListener> =
    listOf(
      object : ApplicationLifecycleListener {
        override fun onCreate(application: Application) {
          // React Native's own client has a cache on the disk: tokens and clients would lie there unencrypted.
          OkHttpClientProvider.setOkHttpClientFactory {
            OkHttpClientProvider.createClientBuilder()
              // A connection that died without a signal is closed when its request times out. HTTP/2 would
              // keep it, and every later request would hang on it for minutes.
              .protocols(listOf(Protocol.HTTP_1_1))
              // The default is five requests for each host. That many usually run at once, and if they got no
              // answer, all others would have to wait.
              .dispatcher(Dispatcher().apply { maxRequestsPerHost = 20 })
              .connectionPool(ConnectionPool(5, 30, TimeUnit.SECONDS))
              // If a host's first address doesn't answer, there is time left for the second.
              .connectTimeout(15, TimeUnit.SECONDS)
              .build()
          }
        }
      },
    )
}

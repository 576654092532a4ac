package app.orvanta.classicbluetooth

import android.bluetooth.BluetoothAdapter
import android.bluetooth.BluetoothDevice
import android.bluetooth.BluetoothManager
import android.bluetooth.BluetoothSocket
import android.content.BroadcastReceiver
import android.content.Context
import android.content.Intent
import android.content.IntentFilter
import expo.modules.kotlin.exception.Exceptions
import expo.modules.kotlin.modules.Module
import expo.modules.kotlin.modules.ModuleDefinition
import java.io.IOException
import java.util.UUID
import java.util.concurrent.ConcurrentHashMap
import java.util.concurrent.atomic.AtomicInteger
import kotlinx.coroutines.CoroutineScope
import kotlinx.coroutines.Dispatchers

private const val FOUND = "found"
private const val SEARCH_ENDED = "searchEnded"

/** The service to which printers listen. */
private val SERIAL_PORT = UUID.fromString("00001101-0000-1000-8000-00805F9B34FB")

/** Printers that speak classic Bluetooth: finds them, and writes to them. */
class ClassicBluetoothModule : Module() {
  private val context: Context
    get() = appContext.reactContext ?: throw Exceptions.ReactContextLost()

  private val adapter: BluetoothAdapter?
    get() = context.getSystemService(BluetoothManager::class.java).adapter

  private fun device(address: String) = checkNotNull(adapter).getRemoteDevice(address)

  /**
   * Threads for calls that may hang. A printer without paper blocks a write, and on the queue that all
   * modules share, the whole application would wait for it.
   */
  private val ownThreads = CoroutineScope(Dispatchers.IO)

  private val sockets = ConcurrentHashMap<Int, BluetoothSocket>()
  private val lastConnection = AtomicInteger()

  @Volatile
  private var isDestroyed = false

  private fun connect(socket: BluetoothSocket): Int {
    val connection = lastConnection.incrementAndGet()
    sockets[connection] = socket
    try {
      if (isDestroyed) throw IOException("The application has started anew")
      socket.connect()
      return connection
    } catch (failure: IOException) {
      close(connection)
      throw failure
    }
  }

  /** Also ends what hangs in a read, a write or a connect. */
  private fun close(connection: Int) {
    sockets.remove(connection)?.close()
  }

  private fun describe(device: BluetoothDevice) = mapOf(
    "address" to device.address,
    "name" to device.name.orEmpty(),
    "isLowEnergy" to (device.type == BluetoothDevice.DEVICE_TYPE_LE),
  )

  private val searchReceiver = object : BroadcastReceiver() {
    override fun onReceive(context: Context, intent: Intent) {
      val device = intent.getParcelableExtra<BluetoothDevice>(BluetoothDevice.EXTRA_DEVICE)
      if (device == null) {
        sendEvent(SEARCH_ENDED)
      } else {
        val rssi = intent.getShortExtra(BluetoothDevice.EXTRA_RSSI, Short.MIN_VALUE)
        sendEvent(FOUND, describe(device) + ("rssi" to rssi.toInt()))
      }
    }
  }

  /** Where the receiver is registered. */
  private var observed: Context? = null

  private fun observe() {
    val filter = IntentFilter(BluetoothDevice.ACTION_FOUND)
    filter.addAction(BluetoothAdapter.ACTION_DISCOVERY_FINISHED)
    observed = context.also { it.registerReceiver(searchReceiver, filter) }
  }

  private fun stopObserving() {
    observed?.unregisterReceiver(searchReceiver)
    observed = null
  }

  override fun definition() = ModuleDefinition {
    Name("ClassicBluetooth")

    Events(FOUND, SEARCH_ENDED)

    OnStartObserving(FOUND) { observe() }

    OnStopObserving(FOUND) { stopObserving() }

    // The application restarts. A printer that stays connected to the old run accepts no other connection.
    OnDestroy {
      isDestroyed = true
      stopObserving()
      sockets.keys.forEach(::close)
    }

    AsyncFunction<Boolean>("isOn") { adapter?.isEnabled == true }

    AsyncFunction<List<Map<String, Any>>>("paired") { adapter?.bondedDevices.orEmpty().map(::describe) }

    AsyncFunction<Boolean>("startSearch") { adapter?.startDiscovery() == true }

    // Whether a search was running. Its end is reported later.
    AsyncFunction<Boolean>("stopSearch") { adapter?.isDiscovering == true && adapter?.cancelDiscovery() == true }

    AsyncFunction("connect") { address: String ->
      val device = device(address)
      try {
        connect(device.createRfcommSocketToServiceRecord(SERIAL_PORT))
      } catch (unlisted: IOException) {
        // Some printers don't list the service. They listen on the first channel, which Android opens only
        // through this hidden method.
        val open = device.javaClass.getMethod("createRfcommSocket", Int::class.java)
        connect(open.invoke(device, 1) as BluetoothSocket)
      }
    }.runOnQueue(ownThreads)

    AsyncFunction("write") { connection: Int, bytes: ByteArray ->
      sockets.getValue(connection).outputStream.write(bytes)
    }.runOnQueue(ownThreads)

    // Reads the printer's answers, which aren't used, until the printer has gone or the connection is closed.
    AsyncFunction("untilLost") { connection: Int ->
      try {
        val answers = sockets.getValue(connection).inputStream
        while (answers.read() >= 0) Unit
      } finally {
        close(connection)
      }
    }.runOnQueue(ownThreads)

    AsyncFunction("close") { connection: Int -> close(connection) }.runOnQueue(ownThreads)

    AsyncFunction("unpair") { address: String ->
      val device = device(address)
      device.javaClass.getMethod("removeBond").invoke(device)
      // The phone lists it for a moment longer.
      repeat(30) { if (device.bondState != BluetoothDevice.BOND_NONE) Thread.sleep(100) }
      check(device.bondState == BluetoothDevice.BOND_NONE) { "The phone keeps this pairing" }
    }.runOnQueue(ownThreads)
  }
}

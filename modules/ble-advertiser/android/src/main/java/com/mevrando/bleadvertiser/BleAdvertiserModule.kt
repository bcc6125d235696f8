package com.mevrando.bleadvertiser

import android.Manifest.permission.BLUETOOTH_ADVERTISE
import android.bluetooth.BluetoothManager
import android.bluetooth.le.AdvertiseCallback
import android.bluetooth.le.AdvertiseData
import android.bluetooth.le.AdvertiseSettings
import android.bluetooth.le.BluetoothLeAdvertiser
import android.content.pm.PackageManager.PERMISSION_GRANTED
import android.os.Build
import android.os.ParcelUuid
import expo.modules.kotlin.functions.Coroutine
import expo.modules.kotlin.modules.Module
import expo.modules.kotlin.modules.ModuleDefinition
import kotlinx.coroutines.CompletableDeferred
import kotlinx.coroutines.withTimeoutOrNull

private const val ANSWER_MS = 5000L

class BleAdvertiserModule : Module() {
  private var current: Advertisement? = null

  override fun definition() = ModuleDefinition {
    Name("MevraBleAdvertiser")

    /** Gives `advertising`, or why not. */
    AsyncFunction("start") Coroutine { serviceUuid: String -> start(ParcelUuid.fromString(serviceUuid)) }

    AsyncFunction("stop") { silence() }

    OnDestroy { silence() }
  }

  private suspend fun start(service: ParcelUuid): String {
    silence()
    val context = appContext.applicationContext
    val adapter = context.getSystemService(BluetoothManager::class.java)?.adapter ?: return "unsupported"
    val isAllowed = context.checkSelfPermission(BLUETOOTH_ADVERTISE) == PERMISSION_GRANTED
    if (!isAllowed && Build.VERSION.SDK_INT >= Build.VERSION_CODES.S) return "unauthorized"
    if (!adapter.isEnabled) return "powered_off"
    val advertisement = Advertisement(adapter.bluetoothLeAdvertiser ?: return "unsupported")
    current = advertisement
    val answer = advertisement.start(service)
    if (answer == "advertising") return answer
    advertisement.stop()
    return if (adapter.isEnabled) answer else "powered_off"
  }

  private fun silence() {
    current?.stop()
    current = null
  }
}

/** One run of the phone's advertiser, which knows it by its callback. */
private class Advertisement(private val advertiser: BluetoothLeAdvertiser) : AdvertiseCallback() {
  private val answer = CompletableDeferred<String>()

  suspend fun start(service: ParcelUuid): String {
    // phones that stand together are to hear each other within a second; nobody has to connect for it
    val settings = AdvertiseSettings.Builder()
      .setAdvertiseMode(AdvertiseSettings.ADVERTISE_MODE_LOW_LATENCY)
      .setTxPowerLevel(AdvertiseSettings.ADVERTISE_TX_POWER_HIGH)
      .setConnectable(false)
      .build()
    val data = AdvertiseData.Builder().addServiceUuid(service).build()
    try {
      advertiser.startAdvertising(settings, data, this)
    } catch (error: IllegalStateException) {
      return "failed" // Bluetooth has just gone off
    }
    // some phones never answer when that happens a moment later
    return withTimeoutOrNull(ANSWER_MS) { answer.await() } ?: "no_answer"
  }

  fun stop() {
    answer.complete("stopped")
    runCatching { advertiser.stopAdvertising(this) } // throws when Bluetooth is off, which has ended it too
  }

  override fun onStartSuccess(settingsInEffect: AdvertiseSettings) {
    answer.complete("advertising")
  }

  override fun onStartFailure(errorCode: Int) {
    answer.complete(
      when (errorCode) {
        ADVERTISE_FAILED_FEATURE_UNSUPPORTED -> "unsupported"
        ADVERTISE_FAILED_TOO_MANY_ADVERTISERS -> "too_many_advertisers"
        else -> "failed_$errorCode"
      },
    )
  }
}

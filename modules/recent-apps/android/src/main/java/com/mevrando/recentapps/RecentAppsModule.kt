package com.mevrando.recentapps

import android.os.Build
import expo.modules.kotlin.modules.Module
import expo.modules.kotlin.modules.ModuleDefinition

class RecentAppsModule : Module() {
  override fun definition() = ModuleDefinition {
    Name("MevraRecentApps")

    /** Of the window that is there now. Before Android 13 nothing happens. */
    AsyncFunction("hidePicture") { hidden: Boolean ->
      if (Build.VERSION.SDK_INT >= Build.VERSION_CODES.TIRAMISU) {
        appContext.currentActivity?.setRecentsScreenshotEnabled(!hidden)
      }
    }
  }
}

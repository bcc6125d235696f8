package com.mevrando.crashreporter

import java.util.Base64
import java.util.Locale
import kotlin.io.path.createTempDirectory
import kotlin.test.Test
import kotlin.test.assertEquals
import kotlin.test.assertTrue

class CrashesTest {
  @Test
  fun keepsTheNewestExceptionsUntilTheyAreAcknowledged() {
    val folder = createTempDirectory().toFile()
    val crashes = JavaCrashes(folder.resolve("crashes"))
    assertEquals(emptyList(), crashes.list())
    for (at in 900L..1011L) crashes.add(IllegalStateException("two\nlines $at"), at)

    val kept = JavaCrashes(folder.resolve("crashes")).list()
    assertEquals((1002L..1011L).toList(), kept.map { it.at })
    assertEquals("java.lang.IllegalStateException: two\nlines 1002", kept.first().message)
    assertTrue("CrashesTest" in kept.first().stack!!)

    crashes.forget(1010)
    assertEquals(listOf(1011L), crashes.list().map { it.at })
    folder.deleteRecursively()
  }

  @Test
  fun readsTheSystemsRecordOfANativeCrash() {
    Locale.setDefault(Locale.forLanguageTag("ar-EG")) // has digits of its own
    val crash = readTombstone(Base64.getDecoder().decode(TOMBSTONE))
    assertEquals("SIGABRT (SI_QUEUE): mqt_v_js: assertion failed: frame != null", crash.message)
    assertEquals(
      """
      #00 pc 000000000005a1d4 libc.so (abort+164)
      #01 pc 000000000001f0f0 libworklets.so
      """.trimIndent(),
      crash.stack,
    )
  }

  @Test
  fun findsTheThreadThatHung() {
    val main = "prio=5 tid=1 Blocked\n  at com.mevrando.app.MainActivity.wait(MainActivity.kt:5)"
    val trace = "----- pid 7 -----\n\n\"Signal Catcher\" tid=2\n\n\"main\" $main\n\n\"other\" tid=9\n"
    assertEquals(main, mainThread(trace))
  }
}

/** Written with Android's tombstone.proto: two threads, the second of which was aborted. */
private val TOMBSTONE =
  """
    CAESK2dvb2dsZS9vcmlvbGUvb3Jpb2xlOjE1L3g6dXNlci9yZWxlYXNlLWtleXMaBU1QMS4wIiIyMDI2LTEyLTAxIDIwOjE1OjAwLjEy
    MzQ1Njc4OSswMjAwKOEhMKYiONFQQhR1OnI6dW50cnVzdGVkX2FwcDpzMEoQY29tLm1ldnJhbmRvLmFwcFIgCAYSB1NJR0FCUlQY////
    ////////ASIIU0lfUVVFVUVyH2Fzc2VydGlvbiBmYWlsZWQ6IGZyYW1lICE9IG51bGyCAV0I4SESWAjhIRIMbWV2cmFuZG8uYXBwIkUI
    ARACIg1fX2Vwb2xsX3B3YWl0KAgyLi9hcGV4L2NvbS5hbmRyb2lkLnJ1bnRpbWUvbGliNjQvYmlvbmljL2xpYmMuc2+CAboBCKYiErQB
    CKYiEghtcXRfdl9qcxoECgJ4MCJOCNTDFhDUw5aA8Q8Y4P8BIgVhYm9ydCikATIuL2FwZXgvY29tLmFuZHJvaWQucnVudGltZS9saWI2
    NC9iaW9uaWMvbGliYy5zb0IDYWJjIk8I8OEHEPDhh4DyDxjw/wEyOS9kYXRhL2FwcC9+fmEvY29tLm1ldnJhbmRvLmFwcC1iL2xpYi9h
    cm02NC9saWJ3b3JrbGV0cy5zb0IDZGVmigEVCIAgEIBAIAE6Cy9kYXRhL2FwcC94oAEM
  """.filterNot { it.isWhitespace() }

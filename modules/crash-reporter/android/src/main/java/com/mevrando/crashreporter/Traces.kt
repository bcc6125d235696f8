package com.mevrando.crashreporter

import java.nio.ByteBuffer
import java.nio.ByteOrder
import java.util.Locale

/** What Android keeps of a crash in native code, in the words of its own crash log. */
internal class Tombstone(val message: String, val stack: String)

/** The numbers are those of the fields in Android's debuggerd/proto/tombstone.proto. */
internal fun readTombstone(bytes: ByteArray): Tombstone {
  val tombstone = Message(ByteBuffer.wrap(bytes))
  val signal = tombstone.messages(10).firstOrNull()
  val threadId = tombstone.number(6)
  val thread = tombstone.messages(16).firstOrNull { it.number(1) == threadId }?.messages(2)?.firstOrNull()
  val frames = thread?.messages(4).orEmpty().mapIndexed { index, frame ->
    val function = frame.text(4)?.let { " ($it+${frame.number(5)})" }.orEmpty()
    val file = frame.text(6)?.substringAfterLast('/')
    "#%02d pc %016x %s%s".format(Locale.ROOT, index, frame.number(1), file, function)
  }
  val facts = listOfNotNull("${signal?.text(2)} (${signal?.text(4)})", thread?.text(2), tombstone.text(14))
  return Tombstone(facts.joinToString(": "), frames.joinToString("\n"))
}

/** The thread that hung. All of them together are hundreds of kilobytes. */
internal fun mainThread(trace: String): String =
  trace.substringAfter("\n\"main\" ", trace).substringBefore("\n\n")

/** A protocol buffer without its schema. */
private class Message(bytes: ByteBuffer) {
  private val fields = mutableMapOf<Int, MutableList<Any>>()

  init {
    bytes.order(ByteOrder.LITTLE_ENDIAN)
    while (bytes.hasRemaining()) {
      val tag = bytes.varint().toInt()
      val value: Any = when (tag and 7) {
        0 -> bytes.varint()
        1 -> bytes.getLong()
        2 -> bytes.part(bytes.varint().toInt())
        5 -> bytes.getInt().toLong()
        else -> throw IllegalArgumentException("unknown wire type")
      }
      fields.getOrPut(tag ushr 3) { mutableListOf() } += value
    }
  }

  fun number(field: Int): Long = fields[field]?.last() as? Long ?: 0

  fun text(field: Int): String? = parts(field).lastOrNull()?.let { Charsets.UTF_8.decode(it).toString() }

  fun messages(field: Int): List<Message> = parts(field).map(::Message)

  private fun parts(field: Int) = fields[field].orEmpty().map { (it as ByteBuffer).duplicate() }
}

private fun ByteBuffer.varint(): Long {
  var value = 0L
  var shift = 0
  do {
    val byte = get().toLong()
    value = value or (byte and 0x7f shl shift)
    shift += 7
  } while (byte < 0)
  return value
}

private fun ByteBuffer.part(size: Int): ByteBuffer {
  val part = slice().apply { limit(size) }
  position(position() + size)
  return part
}

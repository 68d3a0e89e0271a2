/*
 * Sends the end of the log to a reader, then what is added as the file grows. A start first stops
 * the earlier tail, reads the last part of the file and hands the file's size to the follower,
 * which polls and reads only the bytes after that position. A shared counter lets late reads
 * notice that their tail has ended. While the log is missing, the start is repeated a limited
 * number of times.
 */
import { type StatsListener, unwatchFile, watchFile } from 'node:fs'
import { open, stat } from 'node:fs/promises'

const LOG_TAIL_INITIAL_WINDOW_BYTES = 256 * 1024
const LOG_TAIL_INITIAL_LINES = 500
const LOG_TAIL_POLL_MS = 400
const LOG_TAIL_RETRY_MS = 1000
/**
 * With one second between tries, a missing log is given up after 31 attempts, about 30 seconds.
 */
const LOG_TAIL_MAX_RETRIES = 30

/** A window that shows the log. */
export interface LogReader {
  isGone: () => boolean
  send: (line: string) => void
}

export async function readLogRange(path: string, start: number, length: number): Promise<string> {
  const file = await open(path, 'r')
  try {
    const { buffer, bytesRead } = await file.read(Buffer.alloc(length), 0, length, start)
    return buffer.toString('utf8', 0, bytesRead)
  } finally {
    await file.close()
  }
}

const sizeOf = (path: string) =>
  stat(path).then(
    ({ size }) => size,
    () => undefined,
  )
const linesOf = (text: string) => text.split('\n').filter(Boolean)

/** Follows the daemon's log for one reader at a time. */
export class LogTail {
  readonly #findLog: () => string | undefined
  /** Increases whenever a tail starts or stops, so that pending work of an earlier one can detect it. */
  #current = 0
  #watcher: { path: string; listener: StatsListener } | undefined
  #retry: NodeJS.Timeout | undefined

  constructor(findLog: () => string | undefined) {
    this.#findLog = findLog
  }

  stopLogTail(): void {
    this.#current += 1
    clearTimeout(this.#retry)
    if (this.#watcher) unwatchFile(this.#watcher.path, this.#watcher.listener)
    this.#watcher = undefined
  }

  async startLogTail(reader: LogReader, retries = 0): Promise<void> {
    this.stopLogTail()
    // Taken after stopLogTail has raised the counter. Taken before, this tail would count as ended
    // at once.
    const own = this.#current
    const hasEnded = () => own !== this.#current || reader.isGone()
    const path = this.#findLog()
    const size = path ? await sizeOf(path) : undefined
    if (hasEnded()) return
    // Compares with undefined because an empty log has size 0 and must still be followed.
    if (!path || size === undefined) {
      if (retries < LOG_TAIL_MAX_RETRIES)
        this.#retry = setTimeout(() => void this.startLogTail(reader, retries + 1), LOG_TAIL_RETRY_MS)
      return
    }
    try {
      // A log of 1,000,000 bytes is read from byte 737,856, one of 100 bytes from 0.
      const start = Math.max(0, size - LOG_TAIL_INITIAL_WINDOW_BYTES)
      const text = await readLogRange(path, start, size - start)
      if (hasEnded()) return
      for (const line of linesOf(text).slice(-LOG_TAIL_INITIAL_LINES)) reader.send(line)
    } catch (error) {
      console.error('[daemon] log tail initial read failed:', error)
      return
    }
    this.#follow(path, size, reader, hasEnded)
  }

  #follow(path: string, from: number, reader: LogReader, hasEnded: () => boolean): void {
    let position = from
    // Reads run one after another, so that parts arrive in order.
    let reading: Promise<void> = Promise.resolve()
    const read = async (start: number, length: number) => {
      if (hasEnded()) return
      const text = await readLogRange(path, start, length)
      if (!hasEnded()) for (const line of linesOf(text)) reader.send(line)
    }
    const follow = (size: number) => {
      if (reader.isGone()) {
        this.stopLogTail()
        return
      }
      // The file was truncated or replaced. With position 1000 and size 200, reading restarts at 0
      // and covers 200 bytes.
      if (size < position) position = 0
      if (size === position) return
      const start = position
      // Moved before the read finishes, so that the next size report doesn't request the same
      // bytes again.
      position = size
      // The catch keeps the chain fulfilled, so a failed read doesn't block later ones.
      reading = reading
        .then(() => read(start, size - start))
        .catch((error: unknown) => console.error('[daemon] log tail read failed:', error))
    }
    const listener: StatsListener = ({ size }) => follow(size)
    watchFile(path, { interval: LOG_TAIL_POLL_MS }, listener)
    this.#watcher = { path, listener }
    // The watcher only reports future changes, and the file may have grown since its size was read.
    void sizeOf(path).then((size) => {
      if (size !== undefined && !hasEnded()) follow(size)
    })
  }
}

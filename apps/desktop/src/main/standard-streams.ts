import type { Writable } from 'node:stream'
import { isDevelopment } from './identity.ts'

type Stream = Pick<Writable, 'on' | 'destroyed' | 'writable' | 'write'>

const ignore = () => {}

/**
 * Ignores write errors. Otherwise logging would crash the application after the terminal that started it has closed.
 */
export function ignoreBrokenStdio(streams: readonly Pick<Stream, 'on'>[] = [process.stdout, process.stderr]): void {
  for (const stream of streams) stream.on('error', ignore)
}

export type DevLog = (tag: string, ...values: unknown[]) => void

export function createBestEffortDevLog(sink: Stream = process.stderr): DevLog {
  sink.on('error', ignore)
  return (tag, ...values) => {
    if (sink.destroyed || !sink.writable) return
    try {
      sink.write(`[renderer ${tag}] ${values.map(String).join(' ')}\n`)
    } catch {
      // The stream was closed after the check.
    }
  }
}

/** Logs page messages and failed loads to the developer's terminal. Does nothing in an installed application. */
export const devLog: DevLog = isDevelopment() ? createBestEffortDevLog() : ignore

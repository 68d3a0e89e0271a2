import type { Writable } from 'node:stream'
import { isDevelopment } from './identity.ts'

type Stream = Pick<Writable, 'on' | 'destroyed' | 'writable' | 'write'>

const ignore = () => {}

/** Started from a terminal that has closed since, each log line would otherwise end the application. */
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
      // The reader went away between the check and the write.
    }
  }
}

/** What pages write and which loads fail, for the developer's terminal. Silent in an installed application. */
export const devLog: DevLog = isDevelopment() ? createBestEffortDevLog() : ignore

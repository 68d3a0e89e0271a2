/*
 * Formats log entries as time, padded level, message and key=value fields, and appends them
 * synchronously, so an entry is written even if the process exits right after.
 */
import { appendFileSync } from 'node:fs'

export type LogLevel = 'DEBUG' | 'INFO' | 'WARN' | 'ERROR'
export type Log = (level: LogLevel, message: string, fields?: Record<string, string | number>) => void

const plain = /^[^\s"=]+$/

export const formatLogLine: (time: Date, ...line: Parameters<Log>) => string = (time, level, message, fields = {}) =>
  [
    time.toISOString(),
    level.padEnd(5),
    message,
    ...Object.entries(fields).map(([key, value]) => {
      const text = String(value)
      // Port 80 gives port=80, but "Not Found" keeps its quotes.
      return `${key}=${plain.test(text) ? text : JSON.stringify(text)}`
    }),
  ].join(' ')

export const createLog =
  (path: string): Log =>
  (...line) =>
    appendFileSync(path, `${formatLogLine(new Date(), ...line)}\n`)

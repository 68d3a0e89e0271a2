import { isRecord, recordOf } from '../lib/is-record.ts'
import { redact } from './redact.ts'

/** An event as the analytics client is about to send it. */
export interface OutgoingEvent {
  event: string
  properties: Record<string, unknown>
}

interface ExceptionEntry {
  type?: unknown
  value?: unknown
  stacktrace?: { frames?: unknown }
}

/** Errors that browsers report but that have no effect. */
const benign = [/ResizeObserver loop/i]

/** Drops harmless and repeated exceptions, and removes personal data from the others. Other events pass unchanged. */
export function filterException<Outgoing extends OutgoingEvent>(outgoing: Outgoing | null): Outgoing | null {
  if (outgoing?.event !== '$exception') return outgoing
  try {
    const { properties } = outgoing
    const { $exception_message: message, $exception_list: list } = properties
    const entries: ExceptionEntry[] = Array.isArray(list) ? list : []
    const texts = [message, ...entries.map((entry) => entry?.value)].filter((text) => typeof text === 'string')
    if (texts.some((text) => benign.some((pattern) => pattern.test(text)))) return null

    const clean = {
      ...properties,
      ...(typeof message === 'string' && { $exception_message: redact(message) }),
      ...(Array.isArray(list) && {
        $exception_list: entries.map((entry) =>
          typeof entry?.value === 'string' ? { ...entry, value: redact(entry.value) } : entry,
        ),
      }),
    }
    return isRepeated(exceptionFingerprint(clean)) ? null : { ...outgoing, properties: clean }
  } catch {
    // If the filter itself fails, the event is sent: a duplicate is better than a lost crash report.
    return outgoing
  }
}

const textOf = (...values: unknown[]): string =>
  values.find((value): value is string => typeof value === 'string' && value !== '') ?? ''

/** Identifies an exception by type, message and location. Undefined if it has none of them. */
function exceptionFingerprint(properties: Record<string, unknown>): string | undefined {
  const { $exception_list: list, $exception_type, $exception_message } = properties
  const first: unknown = Array.isArray(list) ? list[0] : undefined
  const entry: ExceptionEntry = recordOf(first)
  const frames = entry.stacktrace?.frames
  const frame: unknown = Array.isArray(frames) ? frames.at(-1) : undefined

  const parts = [textOf(entry.type, $exception_type), textOf(entry.value, $exception_message)]
  if (isRecord(frame)) {
    parts.push(textOf(frame['filename']), textOf(frame['function']))
    for (const place of [frame['lineno'], frame['colno']]) parts.push(Number.isFinite(place) ? String(place) : '')
  } else if (parts.every((part) => part === '')) return undefined
  return hashText(parts.join('\u0001'))
}

export function hashText(text: string): string {
  let hash = 5381
  for (let index = 0; index < text.length; index += 1) hash = (Math.imul(hash, 33) ^ text.charCodeAt(index)) >>> 0
  return hash.toString(36)
}

const COUNTS_KEY = 'qv_exc_fp'
const MOST_REPEATS = 3
const MOST_FINGERPRINTS = 50

/** Counts an exception in this window. Returns true once it has been sent often enough. */
function isRepeated(fingerprint: string | undefined): boolean {
  if (fingerprint === undefined) return false
  let stored: string | null
  try {
    stored = sessionStorage.getItem(COUNTS_KEY)
  } catch {
    return false
  }
  const counts = readCounts(stored)
  const held = Object.hasOwn(counts, fingerprint) ? Number(counts[fingerprint]) || 0 : 0
  if (held >= MOST_REPEATS) return true
  if (held === 0 && Object.keys(counts).length >= MOST_FINGERPRINTS) return false
  try {
    sessionStorage.setItem(COUNTS_KEY, JSON.stringify({ ...counts, [fingerprint]: held + 1 }))
  } catch {
    // The storage is full. The exception isn't counted and may be sent once more.
  }
  return false
}

function readCounts(stored: string | null): Record<string, unknown> {
  try {
    return recordOf(JSON.parse(stored ?? 'null'))
  } catch {
    return {}
  }
}

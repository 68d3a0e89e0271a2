export const LEVELS = ['DEBUG', 'INFO', 'WARN', 'ERROR'] as const
export type LogLevel = (typeof LEVELS)[number]

export interface ParsedLogLine {
  /** Unique while the viewer is open. */
  id: number
  /** The text as it appears in the line. */
  timestamp: string | null
  level: LogLevel | null
  message: string
  fields: ReadonlyMap<string, string>
  raw: string
}

/** Matches a time, a level and the rest of the line. */
const HEADER_RE = /^(\S*\d\d:\d\d:\d\d\S*)\s+([A-Za-z]+)\s+(.*)$/
const LEVEL_NORMALIZE = new Map<string, LogLevel>([
  ...LEVELS.map((level) => [level, level] as const),
  ['DBG', 'DEBUG'],
  ['INF', 'INFO'],
  ['WRN', 'WARN'],
  ['ERR', 'ERROR'],
])
/** Matches the last `key=value` of a text. The value may be quoted. */
const LAST_FIELD_RE = /(?:^|\s)([\w.-]+)=("(?:[^"\\]|\\.)*"|[^\s"=]+)$/

const unquoted = (value: string): string => {
  if (!value.startsWith('"')) return value
  try {
    return String(JSON.parse(value))
  } catch {
    return value.slice(1, -1)
  }
}

/** Splits `key=value` fields off the end of a text. */
export function extractTrailingFields(text: string): { message: string; fields: Map<string, string> } {
  let message = text.trimEnd()
  const found: [string, string][] = []
  for (let field = LAST_FIELD_RE.exec(message); field; field = LAST_FIELD_RE.exec(message)) {
    found.unshift([field[1] ?? '', unquoted(field[2] ?? '')])
    message = message.slice(0, field.index).trimEnd()
  }
  return { message, fields: new Map(found) }
}

/** Lines in any other format become a message without time and level. */
export function parseLogLine(raw: string, id: number): ParsedLogLine {
  const [, timestamp, word, rest = ''] = HEADER_RE.exec(raw) ?? []
  const level = LEVEL_NORMALIZE.get(word?.toUpperCase() ?? '')
  if (!timestamp || !level) return { id, timestamp: null, level: null, message: raw, fields: new Map(), raw }
  return { id, timestamp, level, ...extractTrailingFields(rest), raw }
}

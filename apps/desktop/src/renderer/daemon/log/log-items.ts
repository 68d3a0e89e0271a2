import { LEVELS, type LogLevel, type ParsedLogLine } from './parse-log-line.ts'

/** Older lines are dropped, so that memory use stays limited while the viewer is open. */
export const MAX_LOG_LINES = 2000

/** A line and the following lines with the same message. */
export interface LogDisplayItem {
  first: ParsedLogLine
  rest: ParsedLogLine[]
}

/** Appends lines to the log, and drops the oldest ones beyond `MAX_LOG_LINES`. */
export const appendLines = (held: ParsedLogLine[], more: ParsedLogLine[]): ParsedLogLine[] =>
  [...held, ...more].slice(-MAX_LOG_LINES)

export function countLevels(lines: ParsedLogLine[]): Record<LogLevel, number> {
  const counts = { DEBUG: 0, INFO: 0, WARN: 0, ERROR: 0 }
  for (const { level } of lines) if (level) counts[level] += 1
  return counts
}

/**
 * Returns the lines that match the selected levels and the search text. Lines without a level match every selection.
 */
export function filterLines(lines: ParsedLogLine[], levels: ReadonlySet<LogLevel>, search: string): ParsedLogLine[] {
  const wanted = search.toLowerCase()
  return lines.filter(
    ({ level, raw }) => (level === null || levels.has(level)) && (!wanted || raw.toLowerCase().includes(wanted)),
  )
}

export const isFiltering = (levels: ReadonlySet<LogLevel>, search: string): boolean =>
  search !== '' || levels.size < LEVELS.length

export function foldRepeated(lines: ParsedLogLine[]): LogDisplayItem[] {
  const items: LogDisplayItem[] = []
  for (const line of lines) {
    const last = items.at(-1)
    if (last && line.message && line.message === last.first.message) last.rest.push(line)
    else items.push({ first: line, rest: [] })
  }
  return items
}

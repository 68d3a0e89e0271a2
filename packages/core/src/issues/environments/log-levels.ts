export type LogLevel = 'error' | 'warn'

const errorWords = /\b(ERROR|ERR|FATAL|PANIC)\b/
const errorStart = /^(panic|fatal error|error|Error)\b/
/** Build tools report a failed step as "*** [target] Error 1". */
const errorAfterStars = /\*\*\*.*\bError\b/
const warningWords = /\bWARN(ING)?\b/
/** An indented line after an error belongs to it, such as a frame of its stack trace. */
const continuation = /^\s+\S/

/** Returns one level for each line of a log. */
export function classifyLogLines(lines: readonly string[]): (LogLevel | undefined)[] {
  let before: LogLevel | undefined
  return lines.map((line) => {
    if (errorWords.test(line) || errorStart.test(line) || errorAfterStars.test(line)) before = 'error'
    else if (warningWords.test(line)) before = 'warn'
    else if (before !== 'error' || !continuation.test(line)) before = undefined
    return before
  })
}

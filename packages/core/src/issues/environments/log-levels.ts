export type LogLevel = 'error' | 'warn'

const errorWords = /\b(ERROR|ERR|FATAL|PANIC)\b/
const errorStart = /^(panic|fatal error|error|Error)\b/
const errorWord = /\bError\b/
/** Build tools report a failed step as "*** [target] Error 1". Searches once, because log lines can be long. */
function hasErrorAfterStars(line: string): boolean {
  const stars = line.indexOf('***')
  return stars >= 0 && errorWord.test(line.slice(stars))
}
const warningWords = /\bWARN(ING)?\b/
/** An indented line after an error belongs to it, such as a frame of its stack trace. */
const continuation = /^\s+\S/

/** Returns one level for each line of a log. */
export function classifyLogLines(lines: readonly string[]): (LogLevel | undefined)[] {
  let before: LogLevel | undefined
  return lines.map((line) => {
    if (errorWords.test(line) || errorStart.test(line) || hasErrorAfterStars(line)) before = 'error'
    else if (warningWords.test(line)) before = 'warn'
    else if (before !== 'error' || !continuation.test(line)) before = undefined
    return before
  })
}

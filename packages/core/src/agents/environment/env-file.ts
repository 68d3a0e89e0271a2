// A parser for dotenv files. Values are taken literally: no expansion, no escapes, no command substitution.

export interface EnvAssignment {
  key: string
  value: string
}

/** `line` starts at 1 and counts blank lines and comments too. */
export type EnvParseError = { kind: 'malformed'; line: number } | { kind: 'duplicate'; line: number; key: string }

export type EnvParseResult = { ok: true; assignments: EnvAssignment[] } | { ok: false; error: EnvParseError }

const ASSIGNMENT_PATTERN = /^(?:export[ \t]+)?([A-Za-z_][\w.-]*)[ \t]*=(.*)$/su

/** A closing quote may only be followed by whitespace or a comment. */
const isEndOfValue = (rest: string) => rest.trim() === '' || /^[ \t]+#/.test(rest)

/** The text between the quotes. A quote followed by anything else is part of the value. */
export function parseQuotedValue(rawValue: string): string | undefined {
  const quote = rawValue[0]
  if (quote !== '"' && quote !== "'") return undefined
  for (let end = rawValue.indexOf(quote, 1); end > 0; end = rawValue.indexOf(quote, end + 1))
    if (isEndOfValue(rawValue.slice(end + 1))) return rawValue.slice(1, end)
  return undefined
}

function parseValue(rawValue: string): string | undefined {
  const value = rawValue.trimStart()
  if (value.startsWith('"') || value.startsWith("'")) return parseQuotedValue(value)
  return rawValue.replace(/[ \t]#.*$/su, '').trim()
}

const linesOf = (text: string) => text.replaceAll(/\r\n?/g, '\n').split('\n')

/** Reads the lines of a dotenv file, up to the first error. */
export function parseEnvFileResult(text: string): EnvParseResult {
  const assignments = new Map<string, string>()
  for (const [index, untrimmed] of linesOf(text).entries()) {
    const content = untrimmed.trim()
    if (content === '' || content.startsWith('#')) continue
    const line = index + 1
    const [, key, rawValue = ''] = ASSIGNMENT_PATTERN.exec(content) ?? []
    const value = key === undefined ? undefined : parseValue(rawValue)
    if (key === undefined || value === undefined) return { ok: false, error: { kind: 'malformed', line } }
    if (assignments.has(key)) return { ok: false, error: { kind: 'duplicate', line, key } }
    assignments.set(key, value)
  }
  return { ok: true, assignments: Array.from(assignments, ([key, value]) => ({ key, value })) }
}

/** The assignments, if the whole text is a dotenv file with at least one. */
export function parseEnvFile(text: string): EnvAssignment[] | undefined {
  const result = parseEnvFileResult(text)
  return result.ok && result.assignments.length > 0 ? result.assignments : undefined
}

/** Whether pasted text looks like a dotenv file, even one with errors. */
export function isEnvFilePaste(text: string): boolean {
  const lines = linesOf(text)
    .map((line) => line.trim())
    .filter(Boolean)
  return (
    lines.length > 0 && (lines.some((line) => ASSIGNMENT_PATTERN.test(line)) || lines.every((line) => line[0] === '#'))
  )
}

const readsBackAs = (line: string, { key, value }: EnvAssignment) => {
  const [read, ...others] = parseEnvFile(line) ?? []
  return others.length === 0 && read?.key === key && read.value === value
}

/** One line of a dotenv file. Undefined for a value that no line can hold, such as one with line breaks. */
export function formatAssignment(assignment: EnvAssignment): string | undefined {
  const { key, value } = assignment
  return [value, `"${value}"`, `'${value}'`]
    .map((written) => `${key}=${written}`)
    .find((line) => readsBackAs(line, assignment))
}

export const isEnvKey = (key: string): boolean => ASSIGNMENT_PATTERN.exec(`${key}=`)?.[1] === key

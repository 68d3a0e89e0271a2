export type CommandLineError = 'empty' | 'shell_expansion' | 'shell_syntax' | 'trailing_escape' | 'unclosed_quote'

export type ParsedCommandLine =
  | { ok: true; commandName: string; fixedArgs: string[] }
  | { ok: false; error: CommandLineError }

const SHELL_CONTROL_CHARS = new Set('|&;<>()')
const refuse = (error: CommandLineError): ParsedCommandLine => ({ ok: false, error })

/**
 * Splits a command line into words the way a shell does. The daemon runs the command without a shell, so anything that
 * needs one (variables, pipes, redirects) is rejected instead of being passed on as plain text.
 */
export function parseCommandLine(input: string): ParsedCommandLine {
  const text = input.trim()
  const words: string[] = []
  /** Undefined between words. An empty string is a word too, written as a pair of quotes. */
  let word: string | undefined
  let quote: "'" | '"' | undefined

  for (let at = 0; at < text.length; at += 1) {
    const char = text.charAt(at)
    if (quote === "'") {
      if (char === quote) quote = undefined
      else word = (word ?? '') + char
    } else if (!quote && /\s/.test(char)) {
      if (word !== undefined) words.push(word)
      word = undefined
    } else if (char === '$') return refuse('shell_expansion')
    else if (char === '`' || (!quote && SHELL_CONTROL_CHARS.has(char))) return refuse('shell_syntax')
    else if (char === '\\') {
      at += 1
      if (at === text.length) return refuse('trailing_escape')
      word = (word ?? '') + text.charAt(at)
    } else if (char === quote) quote = undefined
    else if (!quote && (char === "'" || char === '"')) {
      quote = char
      word ??= ''
    } else word = (word ?? '') + char
  }
  if (quote) return refuse('unclosed_quote')
  if (word !== undefined) words.push(word)
  const [commandName, ...fixedArgs] = words
  return commandName?.trim() ? { ok: true, commandName, fixedArgs } : refuse('empty')
}

const quoted = (word: string) => `'${word.replaceAll("'", `'\\''`)}'`
const PLAIN_ARGUMENT_RE = /^[\p{L}\p{N}_@%+=:,./-]+$/u
/** No "=": a shell would read a leading NAME=value as an assignment. */
const PLAIN_COMMAND_RE = /^[\p{L}\p{N}_@%+:,./-]+$/u

/** Inverse of `parseCommandLine`. */
export const formatCommandLine = (commandName: string, fixedArgs: readonly string[]): string =>
  [
    PLAIN_COMMAND_RE.test(commandName) ? commandName : quoted(commandName),
    ...fixedArgs.map((word) => (PLAIN_ARGUMENT_RE.test(word) ? word : quoted(word))),
  ].join(' ')

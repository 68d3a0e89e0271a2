export type CommandLineError = 'empty' | 'shell_expansion' | 'shell_syntax' | 'trailing_escape' | 'unclosed_quote'

export type ParsedCommandLine =
  | { ok: true; commandName: string; fixedArgs: string[] }
  | { ok: false; error: CommandLineError }

const SHELL_CONTROL_CHARS = new Set('|&;<>()')
const refuse = (error: CommandLineError): ParsedCommandLine => ({ ok: false, error })

/**
 * Splits a command line into words as a shell would, but starts no shell: whatever a shell would expand or run is refused, since the
 * daemon would pass it on as plain text.
 */
export function parseCommandLine(input: string): ParsedCommandLine {
  const text = input.trim()
  const words: string[] = []
  /** Undefined between words: a pair of quotes makes a word, even an empty one. */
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
/** A shell reads NAME=value in the first place as a variable. */
const PLAIN_COMMAND_RE = /^[\p{L}\p{N}_@%+:,./-]+$/u

/** The line from which `parseCommandLine` reads the same command and arguments. */
export const formatCommandLine = (commandName: string, fixedArgs: readonly string[]): string =>
  [
    PLAIN_COMMAND_RE.test(commandName) ? commandName : quoted(commandName),
    ...fixedArgs.map((word) => (PLAIN_ARGUMENT_RE.test(word) ? word : quoted(word))),
  ].join(' ')

/** Matches a command that is run through a shell, like `/bin/bash -lc 'npm test'`. */
const shellWrapper = /^\s*(?:\/\S*\/)?(?:ba|z|da|k|fi)?sh(?:\s+-[a-z]+)*?\s+-[a-z]*c\s+([\s\S]+)$/

const singleQuoted = /^'(?:[^']|'\\'')*'$/
const doubleQuoted = /^"(?:\\[\s\S]|[^"\\])*"$/

/** Removes the shell around a command, and its quotes. */
export function stripShellWrapper(command: string): string {
  const inner = shellWrapper.exec(command)?.[1]?.trim() ?? command
  if (singleQuoted.test(inner)) return inner.slice(1, -1).replaceAll(String.raw`'\''`, "'")
  if (doubleQuoted.test(inner)) return inner.slice(1, -1).replaceAll(/\\(["\\$`])/g, '$1')
  // More text follows the quotes, so the command can't be unwrapped.
  return /^["']/.test(inner) ? command : inner
}

export interface TraceCommand {
  command: string
  /** The call's other arguments, as JSON. */
  params?: string
}

/** The command of a shell call. Undefined for other calls. */
export function readCommandInput(input: Record<string, unknown> | undefined): TraceCommand | undefined {
  const name = ['command', 'cmd'].find((field) => typeof input?.[field] === 'string' && input[field] !== '')
  if (!input || !name) return undefined
  const { [name]: command, ...params } = input
  return {
    command: command as string,
    ...(Object.keys(params).length > 0 && { params: JSON.stringify(params, null, 2) }),
  }
}

/** Programs run a command through a shell, as in `/bin/bash -lc 'npm test'`. */
const shellWrapper = /^\s*(?:\/\S*\/)?(?:ba|z|da|k|fi)?sh(?:\s+-[a-z]+)*?\s+-[a-z]*c\s+([\s\S]+)$/

const singleQuoted = /^'(?:[^']|'\\'')*'$/
const doubleQuoted = /^"(?:\\[\s\S]|[^"\\])*"$/

/** The command that a person would have typed. */
export function stripShellWrapper(command: string): string {
  const inner = shellWrapper.exec(command)?.[1]?.trim() ?? command
  if (singleQuoted.test(inner)) return inner.slice(1, -1).replaceAll(String.raw`'\''`, "'")
  if (doubleQuoted.test(inner)) return inner.slice(1, -1).replaceAll(/\\(["\\$`])/g, '$1')
  // More follows the quoted part, so the shell is only a part of what was run.
  return /^["']/.test(inner) ? command : inner
}

export interface TraceCommand {
  command: string
  /** The call's other arguments, as JSON. */
  params?: string
}

/** The command of a call that runs one. */
export function readCommandInput(input: Record<string, unknown> | undefined): TraceCommand | undefined {
  const name = ['command', 'cmd'].find((field) => typeof input?.[field] === 'string' && input[field] !== '')
  if (!input || !name) return undefined
  const { [name]: command, ...params } = input
  return {
    command: command as string,
    ...(Object.keys(params).length > 0 && { params: JSON.stringify(params, null, 2) }),
  }
}

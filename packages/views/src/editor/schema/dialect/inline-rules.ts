import { HighlightFinder } from './highlight-match.ts'
import { unescapeMarkdownLabel } from '@quorvel/ui/markdown/escapes.ts'
import type { StateInline } from 'markdown-it'

const matchHere = (pattern: RegExp, state: StateInline) => {
  pattern.lastIndex = state.pos
  const match = pattern.exec(state.src)
  return match && pattern.lastIndex <= state.posMax ? match : undefined
}

// A mention starts at the nearest bracket, because its label can't contain unescaped ones.
const label = String.raw`((?:\\.|[^\][\\\r\n])+)`
const mentionPattern = new RegExp(String.raw`\[@?${label}\]\(mention://(\w+)/([^)]+)\)`, 'y')
const slashPattern = new RegExp(String.raw`\[/${label}\]\(slash://skill/([^)]+)\)`, 'y')

export function mention(state: StateInline, silent: boolean): boolean {
  const match = state.src[state.pos] === '[' && matchHere(mentionPattern, state)
  if (!match) return false
  const [whole, name, type, id] = match
  if (!silent) state.push('mention', '', 0).meta = { id, label: unescapeMarkdownLabel(name!), type }
  state.pos += whole.length
  return true
}

export function slashCommand(state: StateInline, silent: boolean): boolean {
  const match = state.src[state.pos] === '[' && matchHere(slashPattern, state)
  if (!match) return false
  const [whole, name, id] = match
  if (!silent) state.push('slash_command', '', 0).meta = { id, label: unescapeMarkdownLabel(name!) }
  state.pos += whole.length
  return true
}

/** Parses the text between two delimiters of `width` characters. */
function readMarked(state: StateInline, tag: string, end: number, width: number): true {
  const { posMax } = state
  state.push(`${tag}_open`, tag, 1)
  state.pos += width
  state.posMax = end - width
  state.md.inline.tokenize(state)
  state.push(`${tag}_close`, tag, -1)
  state.pos = end
  state.posMax = posMax
  return true
}

const highlights = new WeakMap<StateInline, HighlightFinder>()

export function highlight(state: StateInline, silent: boolean): boolean {
  if (!state.src.startsWith('==', state.pos)) return false
  if (!highlights.has(state)) highlights.set(state, new HighlightFinder(state.src))
  const match = highlights.get(state)!.at(state.pos)
  if (!match || match.end > state.posMax) return false
  if (!silent) return readMarked(state, 'mark', match.end, 2)
  state.pos = match.end
  return true
}

const singleTilde = /~(?![\s~])(?:\\[^]|[^~\\])*(?<!\s)~(?!~)/y

/** Parses `~this~` as strikethrough, like `~~this~~`. */
export function singleTildeStrike(state: StateInline, silent: boolean): boolean {
  if (state.src[state.pos] !== '~' || state.src[state.pos - 1] === '~') return false
  const match = matchHere(singleTilde, state)
  if (!match) return false
  const end = state.pos + match[0].length
  if (!silent) return readMarked(state, 's', end, 1)
  state.pos = end
  return true
}

const formula = /\$\$[^$]+\$\$|\$(?!\$)[^$\n]+\$(?!\$)/y

/** Keeps an inline formula as literal text, including its backslashes. It is only typeset for reading. */
export function literalMath(state: StateInline, silent: boolean): boolean {
  if (state.src[state.pos] !== '$' || state.src[state.pos - 1] === '$') return false
  const match = matchHere(formula, state)
  if (!match) return false
  if (!silent) state.pending += match[0]
  state.pos += match[0].length
  return true
}

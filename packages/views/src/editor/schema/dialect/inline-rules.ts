import { formulaSource } from '@quorvel/ui/markdown/formula.ts'
import { HighlightFinder } from './highlight-match.ts'
import { unescapeMarkdownLabel } from '@quorvel/ui/markdown/escapes.ts'
import { withoutHiddenWords } from '@quorvel/ui/markdown/hidden-words.ts'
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

const highlights = new WeakMap<StateInline, HighlightFinder>()

export function highlight(state: StateInline, silent: boolean): boolean {
  if (!state.src.startsWith('==', state.pos)) return false
  if (!highlights.has(state)) highlights.set(state, new HighlightFinder(state.src))
  const match = highlights.get(state)!.at(state.pos)
  if (!match || match.end > state.posMax) return false
  if (!silent) {
    const { posMax } = state
    state.push('mark_open', 'mark', 1)
    state.pos += 2
    state.posMax = match.end - 2
    state.md.inline.tokenize(state)
    state.push('mark_close', 'mark', -1)
    state.posMax = posMax
  }
  state.pos = match.end
  return true
}

/** Identifies single tildes among the parser's delimiters. Greater than any character code, which the other delimiters use. */
const SINGLE_TILDE = 0x1_00_00

/**
 * Collects single tildes as delimiters, so that the parser pairs them by the same rules as asterisks. In
 * "~5 days (~3 hours)", both tildes can only open, so neither strikes anything. Excludes home folders, as in "~/a:~/b".
 */
export function singleTilde(state: StateInline, silent: boolean): boolean {
  if (silent || state.src[state.pos] !== '~' || state.src[state.pos + 1] === '/') return false
  const { length, can_open: open, can_close: close } = state.scanDelims(state.pos, true)
  if (length !== 1) return false
  state.push('text', '', 0).content = '~'
  // The length only matters for the parser's rule about runs of three, which doesn't apply to tildes.
  state.delimiters.push({ marker: SINGLE_TILDE, length: 0, token: state.tokens.length - 1, end: -1, open, close })
  state.pos++
  return true
}

/** Turns paired single tildes into strikethrough: `~this~` means the same as `~~this~~`. */
export function strikePairedTildes({ delimiters, tokens, tokens_meta: nested }: StateInline): boolean {
  for (const found of [delimiters, ...nested.map((meta) => meta?.delimiters ?? [])])
    for (const { marker, end, token } of found) {
      if (marker !== SINGLE_TILDE || end === -1) continue
      Object.assign(tokens[token]!, { type: 's_open', tag: 's', nesting: 1, content: '' })
      Object.assign(tokens[found[end]!.token]!, { type: 's_close', tag: 's', nesting: -1, content: '' })
    }
  return true
}

const formula = new RegExp(formulaSource, 'y')

/** Returns the formula that starts here, with its dollar signs. */
export const formulaAt = (state: StateInline): string | undefined =>
  state.src[state.pos] === '$' && state.src[state.pos - 1] !== '$' ? matchHere(formula, state)?.[0] : undefined

/** Keeps an inline formula as literal text, including its backslashes. It is only typeset for reading. */
export function literalMath(state: StateInline, silent: boolean): boolean {
  const found = formulaAt(state)
  if (!found) return false
  if (!silent) state.pending += found
  state.pos += found.length
  return true
}

const characterCode = /&#\w+;/y

/** Keeps codes such as `&#x202E;` as text if their characters could reorder or hide words. */
export function hidingCode(state: StateInline, silent: boolean): boolean {
  const code = state.src[state.pos] === '&' && matchHere(characterCode, state)?.[0]
  if (!code || withoutHiddenWords(state.md.utils.unescapeAll(code))) return false
  if (!silent) state.pending += code
  state.pos += code.length
  return true
}

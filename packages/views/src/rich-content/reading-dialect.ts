import { expressionOf } from '@quorvel/ui/markdown/formula.ts'
import type { Env, StateBlock, StateInline, Token } from 'markdown-it'
import { lineText } from '../editor/schema/dialect/block-rules.ts'
import { formulaAt } from '../editor/schema/dialect/inline-rules.ts'
import { createDialect } from '../editor/schema/dialect/parser.ts'

/**
 * The parser for reading. In addition to the editor's, it recognises formulas and footnotes, which the editor
 * keeps as plain text.
 */
export const readingDialect = createDialect()

export interface Footnote {
  tokens: Token[]
  /** Footnotes are numbered from 1 in the order of their first reference. 0 means that there is none yet. */
  number: number
}

const FOOTNOTES = 'footnotes'

/** Returns the footnotes of the current text by label. */
export function footnotesOf(env: Env): Map<string, Footnote> {
  const held = (env as Record<string, unknown>)[FOOTNOTES] as Map<string, Footnote> | undefined
  const footnotes = held ?? new Map<string, Footnote>()
  if (!held) (env as Record<string, unknown>)[FOOTNOTES] = footnotes
  return footnotes
}

/** Parses `[^label]: text`. Further lines belong to it if they are indented by four spaces or follow without a blank line. */
function footnote(state: StateBlock, start: number, end: number, silent: boolean): boolean {
  if (state.sCount[start]! - state.blkIndent >= 4) return false
  const [marker, label] = /^\[\^([^\]\s]+)\]:[ \t]*/.exec(lineText(state, start)) ?? []
  if (!marker) return false
  if (silent) return true
  const lines = [lineText(state, start).slice(marker.length)]
  let next = start + 1
  for (; next < end; next++) {
    const isBlank = state.isEmpty(next)
    const isIndented = !isBlank && state.sCount[next]! - state.blkIndent >= 4
    const goesOn = !isBlank && !state.isEmpty(next - 1) && !lineText(state, next).startsWith('[^')
    if (!isBlank && !isIndented && !goesOn) break
    lines.push(isBlank ? '' : state.getLines(next, next + 1, state.blkIndent + 4, false))
  }
  const footnotes = footnotesOf(state.env)
  const name = label!.toLowerCase()
  if (!footnotes.has(name)) {
    const tokens: Token[] = []
    const inner = new state.md.block.State(lines.join('\n').trimEnd(), state.md, state.env, tokens)
    // Definitions within definitions count as nested blocks, which the parser limits.
    inner.level = state.level + 1
    state.md.block.tokenize(inner, inner.line, inner.lineMax)
    // These line numbers are relative to the footnote, so they don't tell where a table is in the text.
    for (const token of tokens) if (token.type === 'table_open') token.map = null
    footnotes.set(name, { tokens, number: 0 })
  }
  state.line = next
  return true
}

function footnoteReference(state: StateInline, silent: boolean): boolean {
  if (!state.src.startsWith('[^', state.pos)) return false
  const end = state.src.indexOf(']', state.pos)
  const label = state.src.slice(state.pos + 2, end).toLowerCase()
  if (end < 0 || end >= state.posMax || !footnotesOf(state.env).has(label)) return false
  if (!silent) state.push('footnote_reference', '', 0).meta = { label }
  state.pos = end + 1
  return true
}

function inlineMath(state: StateInline, silent: boolean): boolean {
  const found = formulaAt(state)
  if (!found) return false
  if (!silent)
    state.push('inline_math', '', 0).meta = {
      expression: expressionOf(found).trim(),
      isDisplay: found.startsWith('$$'),
    }
  state.pos += found.length
  return true
}

readingDialect.block.ruler.at('footnoteDefinition', footnote)
readingDialect.inline.ruler.at('literalMath', inlineMath)
readingDialect.inline.ruler.before('link', 'footnoteReference', footnoteReference)

import { fileCardSource } from '@quorvel/ui/markdown/file-cards.ts'
import { unescapeMarkdownLabel } from '@quorvel/ui/markdown/escapes.ts'
import type { Env, StateBlock } from 'markdown-it'
import type { FileCardAttributes } from '../attributes.ts'

const isIndentedCode = (state: StateBlock, line: number) => state.sCount[line]! - state.blkIndent >= 4
/** Returns the text of a line without its indentation. */
export const lineText = (state: StateBlock, line: number) =>
  state.src.slice(state.bMarks[line]! + state.tShift[line]!, state.eMarks[line])

function pushParagraph(state: StateBlock, start: number, end: number): true {
  state.push('paragraph_open', 'p', 1).map = [start, end]
  const inline = state.push('inline', '', 0)
  inline.content = state.getLines(start, end, state.blkIndent, false).trim()
  inline.map = [start, end]
  inline.children = []
  state.push('paragraph_close', 'p', -1)
  state.line = end
  return true
}

/** The parser drops content beyond its maximum nesting depth. So quotes and lists close to that depth become plain text. */
export function deepNesting(state: StateBlock, start: number, end: number, silent: boolean): boolean {
  return !silent && state.level > 90 && pushParagraph(state, start, end)
}

/** Returns the source of the cells in a table row. */
export const splitRow = (line: string) =>
  line
    .replace(/^[\s>]*\|?/, '')
    .replace(/(?<!\\)\|\s*$/, '')
    .split(/(?<!\\)\|/)

/** Returns the line at which a paragraph or table ends that starts before `next`. */
function findEnd(state: StateBlock, next: number, end: number, kind: 'paragraph' | 'table'): number {
  const otherBlocks = state.md.block.ruler.getRules(kind === 'table' ? 'blockquote' : kind)
  const parentType = state.parentType
  state.parentType = kind
  let line = next
  while (line < end && !state.isEmpty(line) && !otherBlocks.some((rule) => rule(state, line, end, true))) line++
  state.parentType = parentType
  return line
}

/** The number of cells that all tables of a text may have beyond those that are written. */
const MOST_ADDED_CELLS = 5000
const addedCells = new WeakMap<Env, number>()

/**
 * All rows of a table get the width of the longest one. A short text could define a table of millions of cells like that, so it stays
 * plain text.
 */
export function sparseTable(state: StateBlock, start: number, end: number, silent: boolean): boolean {
  const widthOf = (line: number) => splitRow(lineText(state, line)).length
  const isTable =
    start + 2 < end && /^[\s|:-]*-[\s|:-]*$/.test(lineText(state, start + 1)) && widthOf(start) === widthOf(start + 1)
  if (silent || !isTable) return false
  const next = findEnd(state, start + 2, end, 'table')
  const widths = Array.from({ length: next - start }, (_, row) => widthOf(start + row))
  const width = widths.reduce((most, each) => Math.max(most, each))
  const added = widths.reduce((sum, each) => sum + width - each, addedCells.get(state.env) ?? 0)
  if (added > MOST_ADDED_CELLS) return pushParagraph(state, start, next)
  addedCells.set(state.env, added)
  return false
}

const lastMathEnds = new WeakMap<StateBlock, number>()

/**
 * Returns the position of the last `$$` at the end of a line. It is cached, so that many unclosed formulas don't
 * cause repeated searches.
 */
function lastMathEnd(state: StateBlock): number {
  let last = lastMathEnds.get(state)
  if (last === undefined) {
    last = state.src.endsWith('$$') ? state.src.length - 2 : state.src.lastIndexOf('$$\n')
    lastMathEnds.set(state, last)
  }
  return last
}

/** Parses a formula between `$$` and a `$$` at the end of a line. */
export function blockMath(state: StateBlock, start: number, end: number, silent: boolean): boolean {
  const first = lineText(state, start)
  if (!first.startsWith('$$') || isIndentedCode(state, start)) return false
  // "$$x$$ and more" starts with an inline formula, so it isn't a block.
  const inner = first.indexOf('$$', 2)
  if (inner >= 0 && inner < first.length - 2) return false
  const closes = (line: number) => lineText(state, line).endsWith('$$')
  let last = start
  if (first.length < 5 || !closes(start)) {
    if (lastMathEnd(state) < state.eMarks[start]!) return false
    do last++
    while (last < end && !closes(last) && (state.isEmpty(last) || state.sCount[last]! >= state.blkIndent))
    if (last >= end || state.sCount[last]! < state.blkIndent) return false
  }
  if (silent) return true
  const token = state.push('block_math', '', 0)
  token.content = state
    .getLines(start, last + 1, state.sCount[start]!, false)
    .slice(2, -2)
    .replace(/^[ \t]*\n?/, '')
    .replace(/\n$/, '')
  token.map = [start, last + 1]
  state.line = last + 1
  return true
}

const written = new RegExp(`^${fileCardSource}\\s*$`, 'i')
const element = /^<div data-type="fileCard" data-href="([^"]*)" data-filename="([^"]*)"><\/div>\s*$/
const attributeText = (value: string) =>
  value.replaceAll('&lt;', '<').replaceAll('&quot;', '"').replaceAll('&amp;', '&')

/** Parses a line that contains a file, either as it is stored or as the HTML element to which it is converted before parsing. */
export function readFileCard(line: string): Pick<FileCardAttributes, 'href' | 'filename'> | undefined {
  if (!/^(?:!file\[|<div )/.test(line)) return undefined
  const [, name, address] = written.exec(line) ?? []
  if (address !== undefined) return { href: address, filename: unescapeMarkdownLabel(name!) }
  const [, href, filename] = element.exec(line) ?? []
  return href === undefined ? undefined : { href: attributeText(href), filename: attributeText(filename!) }
}

export function fileCard(state: StateBlock, start: number, _end: number, silent: boolean): boolean {
  const attributes = isIndentedCode(state, start) ? undefined : readFileCard(lineText(state, start))
  if (!attributes || silent) return attributes !== undefined
  const token = state.push('file_card', '', 0)
  token.meta = attributes
  token.map = [start, start + 1]
  state.line = start + 1
  return true
}

/** `[^1]: text` is a footnote and not a link definition. It stays as text, so that it isn't lost. */
export function footnoteDefinition(state: StateBlock, start: number, end: number, silent: boolean): boolean {
  if (silent || isIndentedCode(state, start) || !/^\[\^[^\]]+\]:/.test(lineText(state, start))) return false
  return pushParagraph(state, start, findEnd(state, start + 1, end, 'paragraph'))
}

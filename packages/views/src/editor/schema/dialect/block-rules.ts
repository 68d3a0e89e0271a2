import { fileCardSource } from '@quorvel/ui/markdown/file-cards.ts'
import { unescapeMarkdownLabel } from '@quorvel/ui/markdown/escapes.ts'
import type { StateBlock } from 'markdown-it'
import type { FileCardAttributes } from '../attributes.ts'

const isIndentedCode = (state: StateBlock, line: number) => state.sCount[line]! - state.blkIndent >= 4
const lineText = (state: StateBlock, line: number) =>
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

/** The parser drops what lies deeper than its limit. Near it, quotes and lists become plain text instead. */
export function deepNesting(state: StateBlock, start: number, end: number, silent: boolean): boolean {
  return !silent && state.level > 90 && pushParagraph(state, start, end)
}

const lastMathEnds = new WeakMap<StateBlock, number>()

/** Where the last `$$` that ends a line stands, so that a text full of unclosed ones is not searched again and again. */
function lastMathEnd(state: StateBlock): number {
  let last = lastMathEnds.get(state)
  if (last === undefined) {
    last = state.src.endsWith('$$') ? state.src.length - 2 : state.src.lastIndexOf('$$\n')
    lastMathEnds.set(state, last)
  }
  return last
}

/** A formula between `$$` and a `$$` that ends its line. */
export function blockMath(state: StateBlock, start: number, end: number, silent: boolean): boolean {
  const first = lineText(state, start)
  if (!first.startsWith('$$') || isIndentedCode(state, start)) return false
  // "$$x$$ and more" begins with a formula within a line.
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

/** The file that a line is, as it is stored or as the element that it becomes before reading. */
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

/** `[^1]: text` defines no address. It stays as text, so that the footnote lives on. */
export function footnoteDefinition(state: StateBlock, start: number, end: number, silent: boolean): boolean {
  if (silent || isIndentedCode(state, start) || !/^\[\^[^\]]+\]:/.test(lineText(state, start))) return false
  const endsParagraph = state.md.block.ruler.getRules('paragraph')
  const parentType = state.parentType
  state.parentType = 'paragraph'
  let next = start + 1
  while (next < end && !state.isEmpty(next) && !endsParagraph.some((rule) => rule(state, next, end, true))) next++
  state.parentType = parentType
  return pushParagraph(state, start, next)
}

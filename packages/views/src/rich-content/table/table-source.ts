import { escapeMarkdownText } from '@quorvel/ui/markdown/escapes.ts'
import { createContext } from 'react'
import { dialect } from '../../editor/schema/dialect/parser.ts'
import type { RichTableModel } from './rich-table-model.ts'

/** The stored text and the preprocessed one that was rendered. Offsets refer to the latter. */
export const RichTableSourceContext = createContext({ source: '', rendered: '' })

interface Span {
  start: number
  end: number
}

/** Matches the markers of quotes and list items before a line's content. */
const CONTAINERS = /^(?: {0,3}(?:>|[-+*](?= )|\d{1,9}[.)](?= )) ?)* */
const QUOTE = /^ {0,3}> ?/

/** Returns the positions of all tables in a text, in order. */
function tableSpans(text: string): Span[] {
  const starts = [0]
  for (let at = text.indexOf('\n'); at >= 0; at = text.indexOf('\n', at + 1)) starts.push(at + 1)
  return dialect.parse(text, {}).flatMap(({ type, map }) => {
    if (type !== 'table_open' || !map) return []
    const [first, after] = map
    const line = starts[first]!
    const end = (starts[after] ?? text.length + 1) - 1
    return [{ start: line + CONTAINERS.exec(text.slice(line, end))![0].length, end }]
  })
}

/** Returns a table's lines without the markers and indentation of surrounding quotes and lists. */
export function standaloneTable(source: string, { start, end }: Span): string {
  let prefix = source.slice(source.lastIndexOf('\n', start - 1) + 1, start)
  let quotes = 0
  for (; QUOTE.test(prefix); quotes += 1) prefix = prefix.replace(QUOTE, '')
  const indentation = new RegExp(`^ {0,${prefix.length}}`)
  const [first, ...others] = source.slice(start, end).split('\n')
  const bare = others.map((line) => {
    let rest = line
    for (let level = 0; level < quotes; level += 1) rest = rest.replace(QUOTE, '')
    return rest.replace(indentation, '')
  })
  // A terminal refuses lines that start with "|". It would run others, including HTML that readers don't see.
  return [first, ...bare].join('\n').replace(/^(?! *\|)/gm, '| ')
}

/**
 * Returns a table's original Markdown. Preprocessing adds links to the text, but keeps the number and order of
 * tables, so the table is found in the stored text by its index.
 */
export function tableMarkdownFromSource(source: string, rendered: string, start?: number, end?: number): string {
  if (start === undefined || end === undefined || end <= start) return ''
  const spans = tableSpans(rendered)
  const stored = source === rendered ? spans : tableSpans(source)
  const lineOf = (offset: number) => rendered.lastIndexOf('\n', offset - 1)
  const index = spans.findIndex((span) => lineOf(span.start) === lineOf(start))
  const own = spans.length === stored.length ? stored[index] : undefined
  return own ? standaloneTable(source, own) : standaloneTable(rendered, { start, end })
}

/** Writes a table that has no Markdown of its own, because it comes from HTML or a footnote. */
export function writeTableTexts({ headerText, rowText }: Pick<RichTableModel, 'headerText' | 'rowText'>): string {
  // Markdown tables must have a header, HTML tables needn't.
  const [header = [], ...rows] = headerText.length > 0 ? [headerText, ...rowText] : rowText
  const writeRow = (cells: readonly string[]) => `| ${cells.join(' | ')} |`
  const cellsOf = (texts: readonly string[]) =>
    texts.map((text) => escapeMarkdownText(text).replaceAll('|', '\\|').replace(/\s+/g, ' '))
  return [cellsOf(header), header.map(() => '---'), ...rows.map(cellsOf)].map(writeRow).join('\n')
}

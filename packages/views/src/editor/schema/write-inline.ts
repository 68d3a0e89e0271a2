import { detectLinks } from '@quorvel/ui/markdown/detect-links.ts'
import {
  escapeLinkText,
  escapeMarkdownLabel,
  escapeMarkdownText,
  markdownDestination,
} from '@quorvel/ui/markdown/escapes.ts'
import { preprocessLinks } from '@quorvel/ui/markdown/preprocess-links.ts'
import type { Mark, Node } from '@tiptap/pm/model'
import type { Token } from 'markdown-it'
import { dialect } from './dialect/parser.ts'
import { mentionSign } from './mention.ts'
import { readInline } from './read-inline.ts'
import { literalText, settleCell, settleInline, type Piece } from './settle-inline.ts'
import { writeImage, writeTitle } from './write-media.ts'
import { formatSlashCommandLabel } from './slash-command.ts'

interface Manner {
  /** Leaves signs such as "*" and "_" as they are, because most of them, as in "ls *.ts", format nothing. */
  keepsSigns?: boolean
  /** For headings and table cells, which can only have one line. */
  oneLine?: boolean
  /** Uses HTML tags instead of Markdown for marks. */
  tags?: boolean
  /** Escapes all punctuation. */
  escapesAll?: boolean
  /** Writes links whose text is their URL as a plain URL. */
  bareAddresses?: boolean
}

const delimiters: Record<string, [string, string]> = {
  bold: ['**', 'strong'],
  italic: ['*', 'em'],
  strike: ['~~', 'del'],
  highlight: ['==', 'mark'],
}

/** Uses more backticks than the code contains, and adds spaces if it starts or ends with one. */
function writeCode(text: string): string {
  const fence = '`'.repeat(1 + Math.max(0, ...Array.from(text.matchAll(/`+/g), ([{ length }]) => length)))
  const padding = /^`|`$|^ .*[^ ].* $/.test(text) ? ' ' : ''
  return fence + padding + text + padding + fence
}

function writeNode(node: Node): string {
  const { type, attrs } = node
  if (type.name === 'image') return writeImage(node)
  const { id, label } = attrs
  if (type.name === 'slashCommand')
    return `[/${escapeMarkdownLabel(formatSlashCommandLabel(label))}](slash://skill/${id})`
  const kind = attrs['type'] ?? 'member'
  const name = String(label || id || '').replace(/[\r\n]+/g, ' ')
  // The parser removes one "@" from the label.
  const sign = name.startsWith('@') ? '@' : mentionSign(kind)
  return `[${sign}${escapeMarkdownLabel(name)}](mention://${kind}/${id})`
}

/** Removes the backslashes before signs that only have an effect in pairs or in entities such as `&amp;`. */
const withPlainSigns = (markdown: string) =>
  markdown.replace(/\\([^])/g, (escape, sign: string) => ('*_~=&'.includes(sign) ? sign : escape))

function writeText(text: string, { inLink = false, startsLine = false }, { escapesAll, keepsSigns }: Manner): string {
  if (escapesAll) return text.replace(/[!-/:-@[-`{-~]/g, '\\$&')
  // Formulas and comments are not escaped, because escapes would become part of them.
  return text
    .split(literalText)
    .map((part, index, parts) => {
      // A comment at the start of a line is a block, which would include the rest of the line.
      const beginsBlock = startsLine && index === 1 && !parts[0] && part.startsWith('<!--')
      if (index % 2 === 1 && !beginsBlock) return part
      const escaped = inLink ? escapeLinkText(part) : escapeMarkdownText(part)
      return keepsSigns ? withPlainSigns(escaped) : escaped
    })
    .join('')
}

const isLinked = ({ marks }: Piece) => marks.some(({ type }) => type.name === 'link')

class InlineWriter {
  /** Joined only at the end, because a growing string would be copied for each part. */
  readonly #parts: string[] = []
  readonly #pieces: Piece[]
  readonly #manner: Manner

  constructor(pieces: Piece[], manner: Manner) {
    this.#pieces = pieces
    this.#manner = manner
    this.#write(0, pieces.length, [])
  }

  get markdown(): string {
    return this.#parts.join('')
  }

  get #last(): string {
    return this.#parts.at(-1) ?? ''
  }

  #write(from: number, to: number, open: readonly Mark[]): void {
    for (let index = from; index < to;) {
      // Opens the mark that ends last first, so that marks are split as little as possible. Among equals, links are the
      // innermost.
      const wanted = this.#pieces[index]!.marks.filter(({ type }) => type.name !== 'code')
        .filter((mark) => !mark.isInSet(open))
        .toReversed()
      const ends = wanted.map((mark) => {
        let end = index + 1
        while (end < to && mark.isInSet(this.#pieces[end]!.marks)) end++
        return end
      })
      const end = Math.max(index + 1, ...ends)
      const mark = wanted[ends.indexOf(end)]
      if (!mark) this.#writePiece(this.#pieces[index]!, open)
      else if (mark.type.name === 'link' && this.#isBareAddress(index, mark, open)) {
        // After a plain "<", the URL would count as one in angle brackets, which aren't shown.
        this.#escapeLast('<')
        this.#parts.push(this.#pieces[index]!.text)
      } else {
        const [before, after] = this.#around(mark)
        this.#add(before)
        this.#write(index, end, mark.addToSet(open))
        this.#parts.push(after)
      }
      index = end
    }
  }

  #around({ type, attrs: { href, title } }: Mark): [string, string] {
    if (type.name === 'link') return ['[', `](${markdownDestination(href ?? '')}${writeTitle(title)})`]
    const [delimiter, tag] = delimiters[type.name]!
    return this.#manner.tags ? [`<${tag}>`, `</${tag}>`] : [delimiter, delimiter]
  }

  #writePiece({ text, node, marks, partsParagraphs }: Piece, open: readonly Mark[]): void {
    const startsLine = this.#last === '' || this.#last.endsWith('\n')
    if (node) this.#add(writeNode(node))
    else if (partsParagraphs) this.#parts.push('<br />')
    else if (text === '\n') this.#parts.push(this.#manner.oneLine ? '<br>' : startsLine ? '\\\n' : '\n')
    else if (marks.some(({ type }) => type.name === 'code'))
      this.#parts.push(this.#manner.escapesAll ? `<code>${writeText(text, {}, this.#manner)}</code>` : writeCode(text))
    else {
      const indentation = startsLine && /^[^\S\u2003]/.test(text) ? `&#${text.charCodeAt(0)};` : ''
      const inLink = open.some(({ type }) => type.name === 'link')
      this.#add(indentation + writeText(indentation ? text.slice(1) : text, { inLink, startsLine }, this.#manner))
    }
  }

  /**
   * Adds Markdown that must not merge with the preceding character, such as an image's "![" or tildes that would
   * start a code fence.
   */
  #add(markdown: string): void {
    if (markdown.startsWith('[')) this.#escapeLast('!')
    this.#parts.push(this.#last.endsWith('~') && markdown.startsWith('~') ? `\\${markdown}` : markdown)
  }

  /** Escapes the last character if it is this sign. */
  #escapeLast(sign: string): void {
    const last = this.#last
    if (last.endsWith(sign) && last.at(-2) !== '\\') this.#parts.push(`${this.#parts.pop()!.slice(0, -1)}\\${sign}`)
  }

  /** Whether the link can be written as a plain URL that is recognised as a link again. */
  #isBareAddress(index: number, link: Mark, open: readonly Mark[]): boolean {
    const { text, marks } = this.#pieces[index]!
    const next = this.#pieces[index + 1]
    if (!this.#manner.bareAddresses || link.attrs['title'] || /[[!]$/.test(this.#last)) return false
    if (marks.length > open.length + 1) return false
    if (next && (next.node || isLinked(next) || !(/^\s/.test(next.text) || marks.length === next.marks.length + 1)))
      return false
    const [found] = detectLinks(this.#last.slice(-1) + text + (next?.text.slice(0, 9) ?? ''))
    return found?.text === text && found.target === link.attrs['href']
  }
}

/** Matches a line such as `[name]: url "title"`, which is a link definition at the start of a paragraph. */
const linkDefinition =
  /^\[(?!\^)(?=(?:\\[^]|[^\][\\])+\]:\s*[^ \t\n]*(?:\s+(?:"(?:\\[^]|[^"\\])*"?|'(?:\\[^]|[^'\\])*'?|\((?:\\[^]|[^)\\])*\)?))?[ \t]*(?:\n|$))/

const lineStarts: [RegExp, string][] = [
  [/^(#{1,6}(?:\s|$)|>|[-+*](?:\s|$)|!file\[)/, '\\$1'],
  [/^(\d{1,9})([.)](?:\s|$))/, '$1\\$2'],
  [/^\$\$(?!.*\$\$)/, '\\$\\$'],
  [/^~~~/, '\\~~~'],
  // Horizontal rules, and the lines below headings and table headers.
  [/^([-_*=|:])(?=[-_*=|:\s]*$)/, '\\$1'],
]

/** Escapes characters that would start a block at the beginning of a line. */
const escapeLineStarts = (markdown: string) =>
  markdown
    .replace(linkDefinition, '\\[')
    .split('\n')
    .map((line) => lineStarts.reduce((escaped, [pattern, replacement]) => escaped.replace(pattern, replacement), line))
    .join('\n')

/** Whether parsing the Markdown returns the same content. */
function readsAs(markdown: string, pieces: Piece[]): boolean {
  const tokens: Token[] = []
  dialect.inline.parse(markdown, dialect, {}, tokens)
  const read = readInline(tokens)
  return (
    read.length === pieces.length &&
    read.every(({ type, text, attrs = {}, marks = [] }, index) => {
      const piece = pieces[index]!
      if (piece.text === '\n') return type === 'hardBreak'
      return (
        text === (piece.node ? undefined : piece.text) &&
        type === (piece.node?.type.name ?? 'text') &&
        Object.entries(attrs).every(([name, value]) => value === piece.node!.attrs[name]) &&
        marks.length === piece.marks.length &&
        marks.every((mark, at) => {
          const { type: expected, attrs: its } = piece.marks[at]!
          return (
            mark.type === expected.name &&
            mark.attrs?.['href'] === its['href'] &&
            mark.attrs?.['title'] === its['title']
          )
        })
      )
    })
  )
}

/** From the most readable Markdown to the safest. Nearly every text reads back correctly from one of the first two. */
const manners: Manner[] = [{ keepsSigns: true }, {}, { tags: true }]

function writeSettled(pieces: Piece[], oneLine: boolean): string {
  const write = (manner: Manner) => escapeLineStarts(new InlineWriter(pieces, { ...manner, oneLine }).markdown)
  const showsAddress = ({ text, marks }: Piece) => text && marks.some(({ attrs }) => attrs['href']?.endsWith(text))
  if (pieces.some(showsAddress))
    for (const manner of manners) {
      const bare = write({ ...manner, bareAddresses: true })
      if (readsAs(preprocessLinks(bare), pieces)) return bare
    }
  for (const manner of manners) {
    const markdown = write(manner)
    if (!/[\\*~=`<&$[!]|\b_|_\b/.test(markdown) || readsAs(markdown, pieces)) return markdown
  }
  return write({ tags: true, escapesAll: true })
}

/** Converts the content of a paragraph or heading to Markdown. */
export const writeInline = (textblock: Node, { oneLine = false } = {}): string =>
  writeSettled(settleInline(textblock), oneLine)

export const writeCell = (cell: Node): string => writeSettled(settleCell(cell), true).replaceAll('|', '\\|')

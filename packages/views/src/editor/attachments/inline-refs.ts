import { withoutDirectionMarks } from '@quorvel/core/lib/direction-marks.ts'
import { RecentlyUsedMap } from '@quorvel/core/lib/recently-used-map.ts'
import { findFileCards } from '@quorvel/ui/markdown/file-cards.ts'
import MarkdownIt, { type Token } from 'markdown-it'
import { normalizeDestination } from './attachment-url.ts'

/** A file that a text shows inline. */
export interface InlineRef {
  /** The position in the raw Markdown. */
  index: number
  /** The URL as written. Those of Markdown images are normalised. */
  url: string
  /** The image's alternative text or the card's label. */
  filename: string
  isFileCard: boolean
}

interface CodeRange {
  start: number
  end: number
}

/** The positions of images, HTML and code spans in the text of their paragraph. */
const positions = new WeakMap<Token, number>()

const parser = new MarkdownIt('commonmark')
parser.normalizeLink = normalizeDestination
parser.validateLink = () => true
parser.inline.State = class extends MarkdownIt.StateInline {
  override push(...args: Parameters<InstanceType<typeof MarkdownIt.StateInline>['push']>) {
    const token = super.push(...args)
    if (['image', 'html_inline', 'code_inline'].includes(token.type)) positions.set(token, this.pos)
    return token
  }
}

const decodeReferences = (text: string) => parser.utils.unescapeAll(text.replaceAll('\\', '\\\\'))

const isSpace = (character: string) => /[ \t\n\f\r]/.test(character)

/**
 * Returns the attributes of an HTML start tag by lower-case name. `from` is the position after the tag's name.
 * Returns undefined if the tag has no end.
 */
export function readTagAttributes(html: string, from: number): Map<string, string> | undefined {
  const attributes = new Map<string, string>()
  const skipSpaces = () => {
    while (at < html.length && isSpace(html[at]!)) at++
  }
  let at = from
  while (at < html.length) {
    if (html[at] === '>') return attributes
    if (html[at] === '/' || isSpace(html[at]!)) {
      at++
      continue
    }
    const start = at++
    while (at < html.length && !/[\s/>=]/.test(html[at]!)) at++
    const name = html.slice(start, at).toLowerCase()
    skipSpaces()
    let value = ''
    if (html[at] === '=') {
      at++
      skipSpaces()
      const quote = html[at]
      if (quote === '"' || quote === "'") {
        const end = html.indexOf(quote, at + 1)
        if (end < 0) return undefined
        value = html.slice(at + 1, end)
        at = end + 1
      } else {
        const valueStart = at
        while (at < html.length && html[at] !== '>' && !isSpace(html[at]!)) at++
        value = html.slice(valueStart, at)
      }
    }
    if (!attributes.has(name)) attributes.set(name, decodeReferences(value))
  }
  return undefined
}

const imageTag = /<img(?=[\s/>])/gi

const imagesInHtml = (html: string, offset: number): InlineRef[] =>
  Array.from(html.matchAll(imageTag)).flatMap(({ 0: tag, index }) => {
    const attributes = readTagAttributes(html, index + tag.length)
    const url = attributes?.get('src')
    return url
      ? [
          {
            index: offset + index,
            url,
            filename: withoutDirectionMarks(attributes?.get('alt') ?? ''),
            isFileCard: false,
          },
        ]
      : []
  })

const plainText = (tokens: readonly Token[]): string =>
  tokens
    .map(({ type, content, children }) =>
      type === 'softbreak' || type === 'hardbreak' ? '\n' : children ? plainText(children) : content,
    )
    .join('')

/**
 * Returns where each line of a paragraph starts in the source. There, indentation and the markers of lists and
 * quotes come before it.
 */
function lineOffsets(content: string, firstLine: number, source: string, lineStarts: readonly number[]) {
  let contentStart = 0
  return content.split('\n').map((line, at) => {
    const start = lineStarts[firstLine + at] ?? 0
    const column = source.slice(start, lineStarts[firstLine + at + 1]).indexOf(line)
    const offsets = { contentStart, sourceStart: start + Math.max(0, column) }
    contentStart += line.length + 1
    return offsets
  })
}

function parseRefs(source: string): InlineRef[] {
  const lineStarts = [0, ...Array.from(source.matchAll(/\r\n?|\n/g), ({ 0: end, index }) => index + end.length)]
  const refs: InlineRef[] = []
  const code: CodeRange[] = []
  const offsetOfLine = (line: number) => lineStarts[line] ?? source.length
  for (const { type, map, content, children } of parser.parse(source, {})) {
    const [first, end] = map ?? [0, 0]
    if (type === 'fence') code.push({ start: offsetOfLine(first), end: offsetOfLine(end) })
    if (type === 'html_block')
      refs.push(...imagesInHtml(source.slice(offsetOfLine(first), offsetOfLine(end)), offsetOfLine(first)))
    if (type !== 'inline' || !children) continue
    const lines = lineOffsets(content, first, source, lineStarts)
    const sourceOffset = (at: number) => {
      const { contentStart, sourceStart } = lines.findLast((line) => line.contentStart <= at)!
      return sourceStart + at - contentStart
    }
    for (const child of children) {
      const position = positions.get(child)
      if (position === undefined) continue
      const index = sourceOffset(position)
      if (child.type === 'image') {
        const url = String(child.attrGet('src') ?? '')
        if (url)
          refs.push({ index, url, filename: withoutDirectionMarks(plainText(child.children ?? [])), isFileCard: false })
      } else if (child.type === 'html_inline') refs.push(...imagesInHtml(child.content, index))
      else {
        const closing = new RegExp(`(?<!\`)${child.markup}(?!\`)`, 'g')
        closing.lastIndex = position + child.markup.length
        const { index: closesAt = content.length } = closing.exec(content) ?? {}
        code.push({ start: index, end: sourceOffset(closesAt) + child.markup.length })
      }
    }
  }
  code.sort((one, other) => one.start - other.start)
  let next = 0
  for (const card of findFileCards(source)) {
    while (next < code.length && code[next]!.end <= card.index) next++
    const url = card.href.trim()
    const isCode = next < code.length && code[next]!.start < card.end
    if (url && !isCode) refs.push({ index: card.index, url, filename: card.filename, isFileCard: true })
  }
  return refs.toSorted((one, other) => one.index - other.index)
}

const INLINE_REF_CACHE_LIMIT = 500
const cache = new RecentlyUsedMap<string, readonly InlineRef[]>(INLINE_REF_CACHE_LIMIT)
const none: readonly InlineRef[] = []
const mayHaveRefs = /!\[|!file\[|<img[\s/>]/i

/** Returns the files that a stored text shows inline, in order. */
export const extractInlineRefs = (rawContent: string): readonly InlineRef[] =>
  mayHaveRefs.test(rawContent) ? cache.getOrMake(rawContent, () => parseRefs(rawContent)) : none

import type { JSONContent } from '@tiptap/core'
import { tests } from 'commonmark-spec'
import MarkdownIt from 'markdown-it'
import { expect, it } from 'vitest'
import { createDocumentCodec } from './create-document-codec.ts'

const { parse, serialize } = createDocumentCodec()

const examples = tests.map(({ markdown, html, ...example }) => ({
  ...example,
  markdown: markdown.replaceAll('→', '\t'),
  html: html.replaceAll('→', '\t'),
}))

const { escapeHtml } = new MarkdownIt().utils
const unescapeHtml = (html: string) =>
  html.replace(/&(lt|gt|quot|amp);/g, (_, name: string) => ({ lt: '<', gt: '>', quot: '"', amp: '&' })[name]!)

const tags: Record<string, string> = {
  paragraph: 'p',
  blockquote: 'blockquote',
  bulletList: 'ul',
  listItem: 'li',
  bold: 'strong',
  italic: 'em',
  code: 'code',
}

/** Converts a document to HTML in the format of CommonMark's own test examples, so that both can be compared. */
function htmlOf({ type = '', attrs = {}, content = [], marks = [], text }: JSONContent, within?: string): string {
  const inner = within ?? content.map((node) => htmlOf(node)).join('')
  const element = (tag: string, attributes: Record<string, string | number | null> = {}, html = inner) =>
    `<${tag}${Object.entries(attributes)
      .map(([name, value]) => ` ${name}="${escapeHtml(String(value ?? ''))}"`)
      .join('')}>${html}</${tag}>`
  if (text !== undefined) return marks.reduce((html, mark) => htmlOf(mark, html), escapeHtml(text))
  if (type === 'hardBreak') return '\n'
  if (type === 'horizontalRule') return '<hr />'
  if (type === 'image') return element('img', attrs).replace('</img>', '')
  if (type === 'link') return element('a', attrs)
  if (type === 'heading') return element(`h${attrs['level']}`)
  if (type === 'orderedList') return element('ol', attrs)
  if (type === 'codeBlock')
    return element(
      'pre',
      {},
      element('code', { class: attrs['language'] && `language-${attrs['language']}` }, `${inner}\n`),
    )
  return type === 'doc' ? inner : element(tags[type] ?? type)
}

/**
 * Returns a line for each block, indented by depth, with its text and marks. Omits differences that documents can't
 * represent: tight and loose lists, the order of marks, whether an image is inside a paragraph, and spaces outside code.
 */
function outlineOf(html: string): string[] {
  const lines: string[] = []
  const blocks: string[] = []
  const marks: string[] = []
  let lastMarks: string | undefined
  const begin = (line: string) => {
    lines.push(`${'  '.repeat(blocks.filter((tag) => !/^(p|h\d)$/.test(tag)).length)}${line}`)
    lastMarks = undefined
  }
  for (const [, slash, tag = '', attributes = '', text] of html.matchAll(/<(\/?)(\w+)([^>]*)>|([^<]+)/g)) {
    // Titles are written on one line.
    const named = (name: string) =>
      unescapeHtml(new RegExp(` ${name}="([^"]*)"`).exec(attributes)?.[1] ?? '').replace(/\s*\n\s*/g, ' ')
    const address = (name: string) => named(name).replace(/(?:%[\dA-F]{2})+/g, decodeURIComponent)
    const isMark = /^(a|strong|em|code)$/.test(tag)
    if (text !== undefined) {
      const words = blocks.at(-1) === 'pre' ? text : text.replace(/\s/g, '')
      if (!words.trim()) continue
      if (lastMarks === undefined) begin(/^h\d$/.exec(blocks.at(-1) ?? '')?.[0] ?? 'text')
      const now = [...new Set(marks)].toSorted().join()
      lines.push(`${lines.pop()}${now === lastMarks ? '' : `‹${now}›`}${unescapeHtml(words)}`)
      lastMarks = now
    } else if (isMark && slash) marks.pop()
    else if (isMark) marks.push([tag, address('href'), named('title'), named('class')].join(' ').trim())
    else if (tag === 'img') begin(`img ${address('src')} ${named('alt')} ${named('title')}`)
    else if (tag === 'hr') begin(tag)
    else if (tag !== 'br') {
      lastMarks = undefined
      if (!slash && !/^(p|h\d)$/.test(tag)) begin(tag === 'ol' ? `ol ${named('start') || 1}` : tag)
      if (slash) blocks.pop()
      else blocks.push(tag)
    }
  }
  return lines
}

const textOf = ({ text = '', content = [] }: JSONContent): string => text + content.map(textOf).join('')

/** Returns the visible characters of the HTML that are missing in the document, in order. */
function lostOf(html: string, document: JSONContent): string {
  const shown = unescapeHtml(html.replace(/<!--[^]*?-->|<[^>]*>/g, '')).replace(/\s/g, '')
  let at = 0
  for (const character of textOf(document)) if (shown.startsWith(character, at)) at += character.length
  return shown.slice(at)
}

it.each(examples)('loses no character of example $number ($section), and tidies it once', ({ markdown, html }) => {
  const tidy = serialize(parse(markdown))
  expect([lostOf(html, parse(markdown)), lostOf(html, parse(tidy))]).toEqual(['', ''])
  expect(serialize(parse(tidy))).toBe(tidy)
})

const holdsHtml = (markdown: string) =>
  new MarkdownIt({ html: true })
    .parse(markdown, {})
    .some(({ type, children }) => type === 'html_block' || children?.some((child) => child.type === 'html_inline'))

/** The examples that this editor parses differently on purpose. */
const otherwise = new Set([
  // The text after a fence is kept as it was written.
  24, 34,
  // An unused link definition stays as text.
  204, 207, 208, 210, 317, 537, 538, 544, 545, 563, 565, 567, 571, 592,
  // An image is a block, so a link around it is placed after it.
  517, 531,
  // Plain URLs become links.
  602, 606, 608, 611, 612,
])

it.each(examples.filter(({ markdown, number }) => !holdsHtml(markdown) && !otherwise.has(number)))(
  'keeps the structure of example $number ($section), read and written',
  ({ markdown, html }) => {
    const read = parse(markdown)
    expect(outlineOf(htmlOf(read))).toEqual(outlineOf(html))
    expect(outlineOf(htmlOf(parse(serialize(read))))).toEqual(outlineOf(html))
  },
)

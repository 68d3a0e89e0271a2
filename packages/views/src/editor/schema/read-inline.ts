import type { JSONContent } from '@tiptap/core'
import type { Token } from 'markdown-it'
import { readHtmlNode } from './read-html.ts'

type MarkJSON = NonNullable<JSONContent['marks']>[number]

const markOf: Record<string, string> = {
  a: 'link',
  strong: 'bold',
  b: 'bold',
  em: 'italic',
  i: 'italic',
  s: 'strike',
  del: 'strike',
  mark: 'highlight',
  code: 'code',
}

/** The schema's order, in which the editor keeps the marks of a text. */
export const MARK_ORDER = ['link', 'bold', 'italic', 'strike', 'code', 'highlight']

const plainText = (tokens: Token[]): string =>
  tokens
    .map(({ type, content, children }) => (type === 'softbreak' ? ' ' : children ? plainText(children) : content))
    .join('')

class InlineReader {
  readonly nodes: JSONContent[] = []
  #marks: MarkJSON[] = []
  /** Which HTML tags still close further on. One that never does is text. */
  readonly #closings = new Map<string, number>()

  constructor(tokens: Token[]) {
    for (const { type, content } of tokens)
      if (type === 'html_inline') this.#closings.set(content, (this.#closings.get(content) ?? 0) + 1)
    for (const token of tokens) this.#read(token)
  }

  #read({ type, tag, nesting, content, attrs, meta, children }: Token): void {
    if (type === 'html_inline') this.#readTag(content)
    else if (nesting === 1) this.#marks = [...this.#marks, this.#markFor(tag, Object.fromEntries(attrs ?? []))]
    else if (nesting === -1) this.#close(markOf[tag]!)
    else if (type === 'text') this.#add({ type: 'text', text: content })
    else if (type === 'code_inline') this.#add({ type: 'text', text: content }, { type: 'code' })
    else if (type === 'softbreak' || type === 'hardbreak') this.nodes.push({ type: 'hardBreak' })
    else if (type === 'mention') this.#add({ type: 'mention', attrs: { ...meta } })
    else if (type === 'slash_command') this.#add({ type: 'slashCommand', attrs: { ...meta } })
    else if (type === 'image') {
      const { src, title = null } = Object.fromEntries(attrs ?? [])
      this.#add({ type: 'image', attrs: { src, alt: plainText(children ?? []), title } })
    }
  }

  #markFor(tag: string, { href, title = null }: Record<string, string | number | null> = {}): MarkJSON {
    return tag === 'a' ? { type: 'link', attrs: { href, title } } : { type: markOf[tag]! }
  }

  /** HTML that says the same as Markdown is read; all other stays as its characters. */
  #readTag(html: string): void {
    const node = readHtmlNode(html)
    const [, slash, name = ''] = /^<(\/?)(strong|b|em|i|s|del|mark|code)>$/i.exec(html) ?? []
    const mark = markOf[name.toLowerCase()]
    const closing = `</${name}>`
    if (slash) this.#closings.set(html, this.#closings.get(html)! - 1)
    if (node) this.#add(node)
    else if (mark && slash && this.#marks.some(({ type }) => type === mark)) this.#close(mark)
    else if (mark && !slash && this.#closings.get(closing)) this.#marks = [...this.#marks, { type: mark }]
    else this.#add({ type: 'text', text: html })
  }

  #close(type: string): void {
    this.#marks = this.#marks.toSpliced(
      this.#marks.findLastIndex((mark) => mark.type === type),
      1,
    )
  }

  #add(node: JSONContent, extra?: MarkJSON): void {
    if (node.type === 'text' && !node.text) return
    if (node.type === 'hardBreak') {
      this.nodes.push(node)
      return
    }
    const held = extra ? [...this.#marks, extra] : this.#marks
    const marks = MARK_ORDER.flatMap((type) => held.findLast((mark) => mark.type === type) ?? [])
    const last = this.nodes.at(-1)
    if (node.type === 'text' && last?.type === 'text' && sameMarks(last.marks ?? [], marks)) last.text! += node.text
    else this.nodes.push(marks.length > 0 ? { ...node, marks } : node)
  }
}

const sameMarks = (some: MarkJSON[], others: MarkJSON[]) =>
  some.length === others.length &&
  some.every(({ type, attrs }, index) => {
    const other = others[index]!
    return (
      type === other.type && attrs?.['href'] === other.attrs?.['href'] && attrs?.['title'] === other.attrs?.['title']
    )
  })

/** The nodes of a line or paragraph. Pictures stand among them, though they are blocks in the editor. */
export const readInline = (tokens: Token[]): JSONContent[] => new InlineReader(tokens).nodes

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

/** The order of marks in the schema, in which the editor stores them. */
export const MARK_ORDER = ['link', 'bold', 'italic', 'strike', 'code', 'highlight']

const plainText = (tokens: Token[]): string =>
  tokens
    .map(({ type, content, children, meta }) => {
      if (type === 'softbreak' || type === 'hardbreak') return ' '
      // Only the label of a mention is kept.
      const label = meta?.['label']
      return typeof label === 'string' ? label : children ? plainText(children) : content
    })
    .join('')
    .replaceAll('\n', ' ')

class InlineReader {
  readonly nodes: JSONContent[] = []
  /** The marks of the text in each open element, from the outermost to the innermost. */
  readonly #open: MarkJSON[][] = [[]]
  readonly #openTags: string[] = []
  /** The marks that apply at the current position, in schema order. */
  #marks: MarkJSON[] = []

  constructor(tokens: Token[]) {
    tokens.forEach((token, index) => this.#read(token, tokens, index))
  }

  #read({ type, tag, nesting, content, attrs, meta, children }: Token, tokens: Token[], index: number): void {
    if (type === 'text' || type === 'text_special') this.#addText(content, this.#marks)
    else if (type === 'softbreak' || type === 'hardbreak') this.nodes.push({ type: 'hardBreak' })
    else if (type === 'code_inline') this.#addText(content, inOrder([...this.#marks, { type: 'code' }]))
    else if (type === 'html_inline') this.#readTag(content, tokens, index)
    else if (type === 'mention') this.#addNode({ type: 'mention', attrs: { ...meta } })
    else if (type === 'slash_command') this.#addNode({ type: 'slashCommand', attrs: { ...meta } })
    else if (type === 'image') {
      const { src, title = null } = Object.fromEntries(attrs ?? [])
      this.#addNode({ type: 'image', attrs: { src, alt: plainText(children ?? []), title } })
    } else {
      const { href, title = null } = Object.fromEntries(attrs ?? [])
      const mark = { type: markOf[tag]!, ...(tag === 'a' && { attrs: { href, title } }) }
      if (nesting === 1) this.#open.push(inOrder([...this.#open.at(-1)!, mark]))
      else this.#open.pop()
      this.#settleMarks()
    }
  }

  /** Converts HTML tags that have a Markdown equivalent. All others stay as text. */
  #readTag(html: string, tokens: Token[], index: number): void {
    const node = readHtmlNode(html)
    const [, slash, name = ''] = /^<(\/?)(strong|b|em|i|s|del|mark|code)>$/.exec(html) ?? []
    if (node) this.#addNode(node)
    else if (slash && this.#openTags.includes(name)) this.#openTags.splice(this.#openTags.lastIndexOf(name), 1)
    else if (name && !slash && closesAfter(name, tokens, index)) this.#openTags.push(name)
    else this.#addText(html, this.#marks)
    this.#settleMarks()
  }

  #settleMarks(): void {
    this.#marks = inOrder([...this.#open.at(-1)!, ...this.#openTags.map((name) => ({ type: markOf[name]! }))])
  }

  #addText(text: string, marks: MarkJSON[]): void {
    if (!text) return
    const last = this.nodes.at(-1)
    if (last?.type === 'text' && sameMarks(last.marks ?? [], marks)) last.text += text
    else this.nodes.push(marks.length > 0 ? { type: 'text', text, marks } : { type: 'text', text })
  }

  #addNode(node: JSONContent): void {
    this.nodes.push(this.#marks.length > 0 && node.type !== 'hardBreak' ? { ...node, marks: this.#marks } : node)
  }
}

const inOrder = (marks: MarkJSON[]) =>
  marks.length < 2 ? marks : MARK_ORDER.flatMap((type) => marks.findLast((mark) => mark.type === type) ?? [])

const lastClosings = new WeakMap<Token[], Map<string, number>>()

/** Whether an HTML tag is closed later. Otherwise it stays as text. */
function closesAfter(name: string, tokens: Token[], index: number): boolean {
  let closings = lastClosings.get(tokens)
  if (!closings) {
    closings = new Map(tokens.map(({ content }, at) => [content, at]))
    lastClosings.set(tokens, closings)
  }
  return (closings.get(`</${name}>`) ?? -1) > index
}

const sameMarks = (some: MarkJSON[], others: MarkJSON[]) =>
  some.length === others.length &&
  some.every(({ type, attrs }, index) => {
    const other = others[index]!
    return (
      type === other.type && attrs?.['href'] === other.attrs?.['href'] && attrs?.['title'] === other.attrs?.['title']
    )
  })

/** Parses the inline content of a paragraph. The result can include images, although they are blocks in the editor. */
export const readInline = (tokens: Token[]): JSONContent[] => new InlineReader(tokens).nodes

import type { JSONContent } from '@tiptap/core'
import type { Token } from 'markdown-it'
import { dialect } from './dialect/parser.ts'
import { paragraphBreak, readHtmlBlock } from './read-html.ts'
import { readInline } from './read-inline.ts'
import { splitFenceInfo } from './split-fence-info.ts'

const paragraph = (content: JSONContent[] = []): JSONContent => ({
  type: 'paragraph',
  ...(content.length > 0 && { content }),
})

const isBreak = ({ type }: JSONContent) => type === 'hardBreak'

/** A picture within a line becomes a block between what comes before and after it. `wrap` makes the block of text around it. */
function splitAtImages(nodes: JSONContent[], wrap = paragraph): JSONContent[] {
  if (!nodes.some(({ type }) => type === 'image')) return [wrap(nodes)]
  const blocks: JSONContent[] = []
  let text: JSONContent[] = []
  const endText = () => {
    while (text[0] && isBlank(text[0])) text.shift()
    while (text.length > 0 && isBlank(text.at(-1)!)) text.pop()
    if (text.length > 0) blocks.push(wrap(text))
    text = []
  }
  for (const node of nodes) {
    if (node.type !== 'image') {
      text.push(node)
      continue
    }
    endText()
    const { marks = [], ...image } = node
    blocks.push(image)
    // A picture can't be a link here, so its address follows as one of its own.
    const link = marks.find(({ type }) => type === 'link')
    if (link) text.push({ type: 'text', text: node.attrs?.['alt'] || link.attrs?.['href'], marks: [link] })
  }
  endText()
  return blocks
}

const isBlank = (node: JSONContent) => isBreak(node) || (node.type === 'text' && !node.text?.trim())

/** What `&nbsp;` alone on its lines stands for. */
const isEmptyParagraph = ({ content }: Token) => content === '&nbsp;'

class BlockReader {
  readonly #tokens: Token[]
  #next = 0

  constructor(tokens: Token[]) {
    this.#tokens = tokens
  }

  /** The blocks up to the end of the one that holds them. */
  blocks(): JSONContent[] {
    const blocks: JSONContent[] = []
    for (let token = this.#tokens[this.#next++]; token && token.nesting >= 0; token = this.#tokens[this.#next++])
      blocks.push(...this.#block(token))
    return blocks
  }

  #block(token: Token): JSONContent[] {
    switch (token.type) {
      case 'paragraph_open':
        return this.#paragraph()
      case 'heading_open': {
        const attrs = { level: Number(token.tag.slice(1)) }
        return splitAtImages(readInline(this.#inline().children!), (content) => ({
          ...paragraph(content),
          type: 'heading',
          attrs,
        }))
      }
      case 'blockquote_open': {
        const content = this.blocks()
        return [{ type: 'blockquote', content: content.length > 0 ? content : [paragraph()] }]
      }
      case 'bullet_list_open':
        return this.#bulletList()
      case 'ordered_list_open': {
        const content = this.#items().map(({ blocks }) => ({ type: 'listItem', content: blocks }))
        return [{ type: 'orderedList', attrs: { start: Number(token.attrGet('start') ?? 1), type: null }, content }]
      }
      case 'fence':
      case 'code_block': {
        const text = token.content.replace(/\n$/, '')
        return [
          {
            type: 'codeBlock',
            attrs: { ...splitFenceInfo(token.info) },
            ...(text && { content: [{ type: 'text', text }] }),
          },
        ]
      }
      case 'table_open':
        return [{ type: 'table', content: this.#rows() }]
      case 'hr':
        return [{ type: 'horizontalRule' }]
      case 'html_block':
        return splitAtImages(readHtmlBlock(token.content))
      case 'block_math':
        return [{ type: 'blockMath', attrs: { expression: token.content } }]
      case 'file_card':
        return [{ type: 'fileCard', attrs: { ...token.meta } }]
      default:
        return []
    }
  }

  /** The text of the block that was just opened, and the block's end. */
  #inline(): Token {
    const inline = this.#tokens[this.#next]!
    this.#next += 2
    return inline
  }

  #paragraph(): JSONContent[] {
    const inline = this.#inline()
    return isEmptyParagraph(inline) ? [paragraph()] : splitAtImages(readInline(inline.children!))
  }

  /** Items with and without a checkbox are lists of their own, also where Markdown sees one list. */
  #bulletList(): JSONContent[] {
    const lists: JSONContent[] = []
    for (const { blocks, checked } of this.#items(true)) {
      const isTask = checked !== undefined
      const type = isTask ? 'taskList' : 'bulletList'
      if (lists.at(-1)?.type !== type) lists.push({ type, content: [] })
      const item = isTask ? { type: 'taskItem', attrs: { checked } } : { type: 'listItem' }
      lists.at(-1)!.content!.push({ ...item, content: blocks })
    }
    return lists
  }

  #items(mayBeTasks = false): { blocks: JSONContent[]; checked?: boolean }[] {
    const items = []
    while (this.#tokens[this.#next++]?.type === 'list_item_open') {
      const checked = mayBeTasks ? this.#takeCheckbox() : undefined
      const blocks = this.blocks()
      // An item begins with a paragraph, so that it can hold the caret.
      if (blocks[0]?.type !== 'paragraph') blocks.unshift(paragraph())
      items.push({ blocks, ...(checked !== undefined && { checked }) })
    }
    return items
  }

  /** Whether the item's box is ticked, if its text begins with one, which is taken off the text. */
  #takeCheckbox(): boolean | undefined {
    const [open, inline] = this.#tokens.slice(this.#next, this.#next + 2)
    const [text, following] = (open?.type === 'paragraph_open' && inline?.children) || []
    // An escaped bracket is text.
    const box =
      text?.type === 'text' && /^\[[ xX]\](\s|$)/.test(inline!.content) && /^\[([ xX])\]\s*/.exec(text.content)
    if (!box) return undefined
    text.content = text.content.slice(box[0].length)
    if (!text.content && following?.type === 'softbreak') inline!.children!.splice(0, 2)
    return box[1] !== ' '
  }

  #rows(): JSONContent[] {
    const rows: JSONContent[] = []
    for (let token = this.#tokens[this.#next++]!; token.type !== 'table_close'; token = this.#tokens[this.#next++]!) {
      if (token.type === 'tr_open') rows.push({ type: 'tableRow', content: [] })
      if (token.type === 'th_open' || token.type === 'td_open') rows.at(-1)!.content!.push(this.#cell(token))
    }
    return rows
  }

  #cell(token: Token): JSONContent {
    const paragraphs: JSONContent[][] = [[]]
    for (const node of readInline(this.#inline().children!)) {
      if (node === paragraphBreak) paragraphs.push([])
      else paragraphs.at(-1)!.push(node)
    }
    return {
      type: token.type === 'th_open' ? 'tableHeader' : 'tableCell',
      attrs: { align: /text-align:(\w+)/.exec(String(token.attrGet('style')))?.[1] ?? null },
      content: paragraphs.flatMap((nodes) => splitAtImages(nodes)),
    }
  }
}

/** Markdown as the editor's JSON, just as it stands: stored text goes through `preprocessMarkdown` first. */
export function readMarkdown(markdown: string): JSONContent {
  const content = new BlockReader(dialect.parse(markdown, {})).blocks()
  return { type: 'doc', content: content.length > 0 ? content : [paragraph()] }
}

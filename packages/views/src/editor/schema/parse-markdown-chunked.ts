import type { JSONContent } from '@tiptap/core'
import type { Env, Token } from 'markdown-it'
import { splitRow } from './dialect/block-rules.ts'
import { dialect } from './dialect/parser.ts'
import { isEmptyParagraph } from './empty-paragraph.ts'
import { paragraphBreak, readHtmlBlock } from './read-html.ts'
import { readInline } from './read-inline.ts'
import { splitFenceInfo } from './split-fence-info.ts'

const paragraph = (content: JSONContent[] = []): JSONContent => ({
  type: 'paragraph',
  ...(content.length > 0 && { content }),
})

const isBreak = ({ type }: JSONContent) => type === 'hardBreak'

const isMedia = ({ type }: JSONContent) => type === 'image' || type === 'fileCard'

/**
 * Splits a paragraph at its images, because they are blocks in the editor. `wrap` creates the blocks for the text
 * between them.
 */
function splitAtMedia(nodes: JSONContent[], wrap = paragraph): JSONContent[] {
  if (!nodes.some(isMedia)) return [wrap(nodes)]
  const blocks: JSONContent[] = []
  let text: JSONContent[] = []
  const endText = () => {
    while (text[0] && isBlank(text[0])) text.shift()
    while (text.length > 0 && isBlank(text.at(-1)!)) text.pop()
    if (text.length > 0) blocks.push(wrap(text))
    text = []
  }
  for (const node of nodes) {
    if (!isMedia(node)) {
      text.push(node)
      continue
    }
    endText()
    const { marks = [], ...media } = node
    blocks.push(media)
    // An image can't be a link, so the link is added after it.
    const link = marks.find(({ type }) => type === 'link')
    if (link) text.push({ type: 'text', text: node.attrs?.['alt'] || link.attrs?.['href'], marks: [link] })
  }
  endText()
  return blocks
}

const isBlank = (node: JSONContent) => isBreak(node) || (node.type === 'text' && !node.text?.trim())

function cell(isHead: boolean, nodes: JSONContent[], align: string | null = null): JSONContent {
  const paragraphs: JSONContent[][] = [[]]
  for (const node of nodes) {
    if (node === paragraphBreak) paragraphs.push([])
    else paragraphs.at(-1)!.push(node)
  }
  const content = paragraphs.flatMap((texts) => splitAtMedia(texts))
  return { type: isHead ? 'tableHeader' : 'tableCell', attrs: { align }, content }
}

class BlockReader {
  readonly #dialect: typeof dialect
  readonly #lines: string[]
  readonly #env: Env = {}
  readonly #tokens: Token[]
  readonly #usedDefinitions = new Set<string>()
  #next = 0

  constructor(markdown: string, parser: typeof dialect) {
    this.#dialect = parser
    const text = markdown.replace(/\r\n?/g, '\n').replaceAll('\0', '\uFFFD')
    this.#lines = text.split('\n')
    this.#tokens = []
    this.#dialect.block.parse(text, this.#dialect, this.#env, this.#tokens)
    if (this.#env.references) this.#findUsedDefinitions(this.#env.references)
  }

  /** A link definition can be anywhere in the text, so it can only be used or unused once everything was parsed. */
  #findUsedDefinitions(references: NonNullable<Env['references']>): void {
    this.#env.references = new Proxy(references, {
      get: (all, label: string) => {
        this.#usedDefinitions.add(label)
        return all[label]
      },
    })
    for (const token of this.#tokens) if (token.type === 'inline') this.#childrenOf(token)
  }

  #childrenOf(inline: Token): Token[] {
    if (inline.children!.length === 0)
      this.#dialect.inline.parse(inline.content, this.#dialect, this.#env, inline.children!)
    return inline.children!
  }

  /** Parses inline text only when it is needed and doesn't keep the tokens, because a long document has a million of them. */
  #read(inline: Token): JSONContent[] {
    const nodes = readInline(this.#childrenOf(inline))
    inline.children = []
    return nodes
  }

  /** Returns the blocks up to the end of the surrounding block. */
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
        return splitAtMedia(this.#read(this.#inline()), (content) => ({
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
        return splitAtMedia(readHtmlBlock(token.content))
      case 'block_math':
        return [{ type: 'blockMath', attrs: { expression: token.content } }]
      case 'file_card':
        return [{ type: 'fileCard', attrs: { ...token.meta } }]
      case 'reference_definition':
        return this.#definition(token)
      default:
        return []
    }
  }

  /** Returns the inline text of the block that was just opened, and skips the block's end. */
  #inline(): Token {
    const inline = this.#tokens[this.#next]!
    this.#next += 2
    return inline
  }

  #paragraph(): JSONContent[] {
    const inline = this.#inline()
    return isEmptyParagraph(inline.content) ? [paragraph()] : splitAtMedia(this.#read(inline))
  }

  /** Used link definitions are merged into their links. Unused ones stay as text. */
  #definition({ map, meta }: Token): JSONContent[] {
    if (this.#usedDefinitions.delete(String(meta?.['label']))) return []
    const [first, ...others] = this.#lines.slice(...map!)
    const lines = [first!.slice(first!.indexOf('[')), ...others.map((line) => line.replace(/^[\s>]+/, ''))]
    return [
      paragraph(
        lines.flatMap((text, index) => [...(index > 0 ? [{ type: 'hardBreak' }] : []), { type: 'text', text }]),
      ),
    ]
  }

  /** Creates separate lists for items with and without a checkbox, even if Markdown has them in one list. */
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
      // An item must start with a paragraph, because it can't contain the caret otherwise.
      if (blocks[0]?.type !== 'paragraph') blocks.unshift(paragraph())
      items.push({ blocks, ...(checked !== undefined && { checked }) })
    }
    return items
  }

  /** If the item starts with a checkbox, removes it from the text and returns whether it is checked. */
  #takeCheckbox(): boolean | undefined {
    const [open, inline] = this.#tokens.slice(this.#next, this.#next + 2)
    if (open?.type !== 'paragraph_open' || !/^\[[ xX]\](\s|$)/.test(inline!.content)) return undefined
    const [text, following] = this.#childrenOf(inline!)
    // The bracket could also start a link.
    const box = text?.type === 'text' && /^\[([ xX])\]\s*/.exec(text.content)
    if (!box) return undefined
    text.content = text.content.slice(box[0].length)
    if (!text.content && following?.type === 'softbreak') inline!.children!.splice(0, 2)
    return box[1] !== ' '
  }

  #rows(): JSONContent[] {
    const rows: JSONContent[][] = []
    let line = 0
    for (let token = this.#tokens[this.#next++]!; token.type !== 'table_close'; token = this.#tokens[this.#next++]!) {
      if (token.type === 'tr_open') {
        line = token.map![0]
        rows.push([])
      }
      if (token.type === 'th_open' || token.type === 'td_open') {
        const align = /text-align:(\w+)/.exec(String(token.attrGet('style')))?.[1]
        rows.at(-1)!.push(cell(token.type === 'th_open', this.#read(this.#inline()), align))
      }
      if (token.type === 'tr_close' && rows.length > 1) rows.at(-1)!.push(...this.#cellsBeyond(rows[0]!.length, line))
    }
    const width = Math.max(...rows.map(({ length }) => length))
    return rows.map((cells, row) => {
      const missing = Array.from({ length: width - cells.length }, () => cell(row === 0, []))
      return { type: 'tableRow', content: [...cells, ...missing] }
    })
  }

  /** Returns the cells that exceed the width of the table's header. Markdown ignores them, but they must not be lost. */
  #cellsBeyond(width: number, line: number): JSONContent[] {
    return splitRow(this.#lines[line]!)
      .slice(width)
      .map((text) => {
        const tokens: Token[] = []
        this.#dialect.inline.parse(text.replaceAll('\\|', '|').trim(), this.#dialect, this.#env, tokens)
        return cell(false, readInline(tokens))
      })
  }
}

/**
 * Converts Markdown to the editor's JSON block by block, so that the time stays proportional to the length.
 * Doesn't preprocess the text: call `preprocessMarkdown` first for stored texts.
 */
export function parseMarkdownChunked(markdown: string, parser = dialect): JSONContent {
  const content = new BlockReader(markdown, parser).blocks()
  return { type: 'doc', content: content.length > 0 ? content : [paragraph()] }
}

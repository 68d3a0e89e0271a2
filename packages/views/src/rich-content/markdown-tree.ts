import type { Env, Token } from 'markdown-it'
import { isEmptyParagraph } from '../editor/schema/empty-paragraph.ts'
import { splitFenceInfo } from '../editor/schema/split-fence-info.ts'
import { parseFenceTitle } from './blocks/fence-title.ts'
import { repairTextValue } from './cjk-strong.ts'
import { footnotesOf, readingDialect } from './reading-dialect.ts'

/** The position of an element as offsets in the parsed text. */
export interface SourceSpan {
  start: number
  end: number
}

/** Nodes that are rendered by a component of their own. */
export type Leaf =
  | {
      type: 'code'
      code: string
      language: string | undefined
      title: string | undefined
      isClosed: boolean
      /** Renders the code without its language and copy button. */
      isPlain?: boolean
    }
  | { type: 'math'; expression: string; isDisplay: boolean }
  | { type: 'mention'; id: string; label: string; kind: string }
  | { type: 'skill'; id: string; label: string }
  | { type: 'fileCard'; href: string; filename: string }
  | { type: 'footnoteReference'; number: number }
  | { type: 'footnoteReturn'; number: number }

export interface TreeElement {
  tag: string
  /** The element's attributes, with the names that React uses. */
  props: Record<string, unknown>
  children: TreeNode[]
  source?: SourceSpan | undefined
}

/**
 * A parsed text. HTML in the text is represented by separate pieces, because Markdown can be between a start tag
 * and its end tag.
 */
export type TreeNode = string | TreeElement | { leaf: Leaf } | { html: string }

export const isElement = (node: TreeNode): node is TreeElement => typeof node !== 'string' && 'tag' in node

const element = (tag: string, props: TreeElement['props'] = {}, children: TreeNode[] = []): TreeElement => ({
  tag,
  props,
  children,
})

/**
 * Limits the nesting of inline marks and of HTML. Thousands of nested elements would crash the page. The parser itself
 * limits the nesting of blocks.
 */
export const DEEPEST = 100

/**
 * Adds a node after a text or element. Joins texts and skips empty ones, as an HTML parser does, so that an element
 * has the same position whether or not its text also contains HTML.
 */
function addLeaf(siblings: TreeNode[], leaf: TreeNode): void {
  const last = siblings.at(-1)
  if (typeof leaf === 'string' && typeof last === 'string') siblings[siblings.length - 1] = last + leaf
  else if (leaf !== '') siblings.push(leaf)
}

const plainText = (tokens: readonly Token[]): string =>
  tokens
    .map(({ type, content, children, meta }) => {
      if (type === 'softbreak' || type === 'hardbreak') return ' '
      return typeof meta?.['label'] === 'string' ? meta['label'] : children ? plainText(children) : content
    })
    .join('')

/** Indentation, which the editor stores as `&#32;` or `&#9;`, and columns. Browsers would collapse their spaces. */
const alignedText = /&#(?:32|9);|\S(?: {2,}|\t)\S/

const LANGUAGE = /^[\w#+.-]+/

class TreeReader {
  readonly #env: Env = {}
  readonly #source: string
  readonly #dialect: typeof readingDialect
  #lineStarts: number[] | undefined
  hasHtml = false

  constructor(source: string, dialect: typeof readingDialect) {
    this.#source = source
    this.#dialect = dialect
  }

  read(): TreeNode[] {
    const tokens: Token[] = []
    this.#dialect.block.parse(this.#source, this.#dialect, this.#env, tokens)
    const nodes = this.#blocks(tokens)
    const footnotes = this.#footnotes()
    if (footnotes) nodes.push(footnotes)
    return nodes
  }

  #offsetOfLine(line: number): number {
    this.#lineStarts ??= [0, ...Array.from(this.#source.matchAll(/\n/g), ({ index }) => index + 1)]
    return this.#lineStarts[line] ?? this.#source.length + 1
  }

  #blocks(tokens: readonly Token[]): TreeNode[] {
    const root = element('')
    const open = [root]
    for (const token of tokens) {
      const parent = open.at(-1)!
      if (token.nesting === -1) {
        open.pop()
        if (token.type === 'bullet_list_close') splitTaskLists(parent, open.at(-1)!)
      } else if (token.nesting === 1) {
        const node = this.#blockElement(token)
        parent.children.push(node)
        open.push(node)
      } else if (token.type === 'inline') this.#addInline(token, open)
      else parent.children.push(...this.#blockLeaf(token))
    }
    return root.children
  }

  #blockElement({ type, tag, map, attrs }: Token): TreeElement {
    const attribute = (name: string) => attrs?.find(([key]) => key === name)?.[1]
    if (type === 'ordered_list_open') {
      const start = Number(attribute('start') ?? 1)
      return element(tag, start === 1 ? {} : { start })
    }
    const align = /text-align:(\w+)/.exec(String(attribute('style') ?? ''))?.[1]
    const node = element(tag, align ? { style: { textAlign: align } } : {})
    if (type === 'table_open' && map)
      node.source = { start: this.#offsetOfLine(map[0]), end: this.#offsetOfLine(map[1]) - 1 }
    return node
  }

  #addInline({ content, children }: Token, open: readonly TreeElement[]): void {
    const parent = open.at(-1)!
    const item = open.at(-2)
    if (isEmptyParagraph(content)) parent.children.push(element('br'))
    else {
      const tokens = children ?? []
      this.#dialect.inline.parse(content, this.#dialect, this.#env, tokens)
      if (open.at(-3)?.tag === 'ul' && item?.children[0] === parent) takeCheckbox(tokens, item)
      parent.children.push(...this.#inline(tokens))
      if (alignedText.test(content))
        parent.props['style'] = { ...(parent.props['style'] as object | undefined), whiteSpace: 'break-spaces' }
    }
  }

  #blockLeaf(token: Token): TreeNode[] {
    const { type, content, info, meta } = token
    switch (type) {
      case 'fence':
      case 'code_block': {
        const { language, meta: rest } = splitFenceInfo(info)
        const leaf: Leaf = {
          type: 'code',
          code: content.replace(/\n$/, ''),
          language: LANGUAGE.exec(language ?? '')?.[0],
          title: parseFenceTitle(rest),
          isClosed: type === 'code_block' || isClosedFence(token),
        }
        return [{ leaf }]
      }
      case 'hr':
        return [element('hr')]
      case 'html_block':
        this.hasHtml = true
        return [{ html: content }]
      case 'block_math':
        return [{ leaf: { type: 'math', expression: content, isDisplay: true } }]
      case 'file_card':
        return [{ leaf: { type: 'fileCard', href: String(meta?.['href']), filename: String(meta?.['filename']) } }]
      default:
        return []
    }
  }

  #inline(tokens: readonly Token[]): TreeNode[] {
    const root = element('')
    const open = [root]
    for (const token of tokens) {
      const parent = open.at(-1)!
      if (token.nesting === -1) {
        if (open.length > 1) open.pop()
      } else if (token.nesting === 1) {
        const node = element(token.tag, Object.fromEntries(token.attrs ?? []))
        if (open.length < DEEPEST) parent.children.push(node)
        open.push(open.length < DEEPEST ? node : parent)
      } else for (const leaf of this.#inlineLeaf(token, parent)) addLeaf(parent.children, leaf)
    }
    return root.children
  }

  #inlineLeaf({ type, content, attrs, children, meta }: Token, parent: TreeElement): TreeNode[] {
    switch (type) {
      case 'text':
        return (parent.tag !== 'strong' && repairTextValue(content)) || [content]
      case 'text_special':
        // A line break that is written as `&#10;` is displayed as a blank.
        return [content.replace(/[\r\n]/, ' ')]
      case 'softbreak':
      case 'hardbreak':
        return [element('br')]
      case 'code_inline':
        return [element('code', {}, [content])]
      case 'html_inline':
        if (/^<br\s*\/?>$/i.test(content)) return [element('br')]
        this.hasHtml = true
        return [{ html: content }]
      case 'image': {
        const { src, title } = Object.fromEntries(attrs ?? [])
        return [element('img', { src, alt: plainText(children ?? []), ...(title && { title }) })]
      }
      case 'inline_math':
        return [
          { leaf: { type: 'math', expression: String(meta?.['expression']), isDisplay: meta?.['isDisplay'] === true } },
        ]
      case 'mention':
        return [
          {
            leaf: {
              type: 'mention',
              kind: String(meta?.['type']),
              id: String(meta?.['id']),
              label: String(meta?.['label']),
            },
          },
        ]
      case 'slash_command':
        return [{ leaf: { type: 'skill', id: String(meta?.['id']), label: String(meta?.['label']) } }]
      case 'footnote_reference': {
        const footnotes = footnotesOf(this.#env)
        const footnote = footnotes.get(String(meta?.['label']))!
        footnote.number ||= Math.max(...Array.from(footnotes.values(), ({ number }) => number)) + 1
        return [{ leaf: { type: 'footnoteReference', number: footnote.number } }]
      }
      default:
        return []
    }
  }

  #footnotes(): TreeElement | undefined {
    const footnotes = footnotesOf(this.#env)
    const items: TreeElement[] = []
    // Parsing a footnote can add references to further ones.
    for (let number = 1; ; number++) {
      const footnote = Array.from(footnotes.values()).find((candidate) => candidate.number === number)
      if (!footnote) break
      const children = this.#blocks(footnote.tokens)
      const last = children.at(-1)
      const back: TreeNode = { leaf: { type: 'footnoteReturn', number } }
      if (last && isElement(last) && last.tag === 'p') last.children.push(' ', back)
      else children.push(back)
      items.push(element('li', {}, children))
    }
    return items.length > 0 ? element('section', { className: 'footnotes' }, [element('ol', {}, items)]) : undefined
  }
}

/** Whether a fence has its closing line, which is the only one that isn't part of the code. It is often missing while a message is still arriving. */
function isClosedFence({ content, map }: Token): boolean {
  const codeLines = content === '' ? 0 : content.replace(/\n$/, '').split('\n').length
  return Boolean(map && codeLines < map[1] - map[0] - 1)
}

/** If an item starts with a checkbox, removes it from the text and stores it on the item. */
function takeCheckbox(tokens: Token[], item: TreeElement): void {
  const [text, following] = tokens
  const box = text?.type === 'text' && /^\[([ xX])\](?:\s+|$)/.exec(text.content)
  if (!box || (box[0].length === 3 && following && following.type !== 'softbreak')) return
  item.props['data-checked'] = box[1] !== ' '
  text.content = text.content.slice(box[0].length)
  if (!text.content && following?.type === 'softbreak') tokens.splice(0, 2)
}

const textOf = (node: TreeNode): string => {
  if (typeof node === 'string') return node
  if (isElement(node)) return node.children.map(textOf).join('')
  return 'leaf' in node && 'label' in node.leaf ? node.leaf.label : ' '
}

/** Creates separate lists for items with and without a checkbox, like the editor. */
function splitTaskLists(list: TreeElement, parent: TreeElement): void {
  const lists: TreeElement[] = []
  for (const item of list.children as TreeElement[]) {
    const checked = item.props['data-checked']
    const isTask = checked !== undefined
    if ((lists.at(-1)?.props['data-type'] !== undefined) !== isTask || lists.length === 0)
      lists.push(element('ul', isTask ? { 'data-type': 'taskList' } : {}))
    if (isTask) {
      // The editor recognises a task by this when the text is copied and pasted.
      item.props['data-type'] = 'taskItem'
      const box = element('input', {
        type: 'checkbox',
        checked,
        disabled: true,
        'aria-label': textOf(item.children[0]!).trim(),
      })
      item.children = [element('label', {}, [box]), element('div', {}, item.children)]
    }
    lists.at(-1)!.children.push(item)
  }
  parent.children.splice(-1, 1, ...lists)
}

interface ParsedMarkdown {
  nodes: TreeNode[]
  hasHtml: boolean
}

/** Parses a text that `preprocessMarkdown` has prepared. */
export function parseMarkdownTree(source: string, dialect = readingDialect): ParsedMarkdown {
  const reader = new TreeReader(source, dialect)
  const nodes = reader.read()
  return { nodes, hasHtml: reader.hasHtml }
}

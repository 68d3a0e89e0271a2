import { fenceOf } from '@quorvel/ui/markdown/escapes.ts'
import type { Node } from '@tiptap/pm/model'
import { EMPTY_PARAGRAPH } from './empty-paragraph.ts'
import { keptHtml } from './kept-html.ts'
import { writeInline } from './write-inline.ts'
import { writeFileCard, writeImage } from './write-media.ts'
import { writeTable } from './write-table.ts'

const isParagraph = (node: Node | undefined) => node?.type.name === 'paragraph'

const indent = (text: string, width: number) => text.replace(/\n(?=[^\n])/g, `\n${' '.repeat(width)}`)

function writeHeading(heading: Node): string {
  const text = writeInline(heading, { oneLine: true }).replace(/(^|\s)(#+)$/, '$1\\$2')
  return `${'#'.repeat(heading.attrs['level'])} ${text}`.replace(/ $/, '')
}

function writeQuote(quote: Node): string {
  const blocks = writeBlocks(quote.children)
  const text = quote.childCount === 1 && blocks[0]?.text === EMPTY_PARAGRAPH ? '' : join(blocks)
  return text.replace(/^/gm, '> ').replace(/^> $/gm, '>')
}

function writeCodeBlock({ textContent, attrs: { language, meta } }: Node): string {
  // For copied diagrams and HTML blocks, `copiedText` has written the closing fence into `meta`. It consists of tildes.
  const fence = fenceOf(textContent, meta?.includes('~') ? '~' : '`')
  // A backtick in this line would make the fence invalid.
  const [name, more] = [language, meta].map((part) => (part ?? '').replace(/[`\r\n]/g, '').trim())
  const info = `${name} ${more}`.trim()
  return `${fence}${info}\n${textContent}\n${fence}`
}

/** The closing "$$" is the first one at the end of a line. So a line of the formula that ends with "$$" gets a space. */
function writeMath({ attrs: { expression } }: Node): string {
  return `$$\n${String(expression).replace(/\$\$(?=\n|$)/g, '$$$$ ')}\n$$`
}

/** `isOther` uses another marker, which separates the list from the previous one. */
function writeList(list: Node, isOther: boolean): string {
  const isOrdered = list.type.name === 'orderedList'
  const start = Math.max(0, list.attrs['start'] ?? 1)
  return list.children
    .map((item, index) => {
      const number = `${Math.min(start + index, 999_999_999)}${isOther ? ')' : '.'}`
      return writeItem(item, isOrdered ? number : isOther ? '*' : '-')
    })
    .join('\n')
}

const checkbox = /^\[[ xX]\](?=\s|$)/

function writeItem(item: Node, marker: string): string {
  const startsWell = isParagraph(item.firstChild!)
  const blocks = writeBlocks(startsWell ? item.children.slice(1) : item.children)
  let text = startsWell ? writeInline(item.firstChild!) : ''
  if (item.type.name === 'taskItem') text = `[${item.attrs['checked'] ? 'x' : ' '}] ${text}`.trimEnd()
  else if (/[-*]/.test(marker)) text = text.replace(checkbox, '\\$&')

  const width = marker.length + 1
  let head = indent(text, Math.max(3, width))
  if (!text && blocks.length > 0) {
    // Without text, the first block is written next to the marker. "- ---" and "- - -" would be horizontal rules.
    const { node, text: block } = blocks[0]!
    const wouldBeRule = /^([-*])(?: \1){2,}$/m.test(`${marker} ${block.split('\n')[0]}`)
    if (isParagraph(node) || wouldBeRule) head = EMPTY_PARAGRAPH
    else {
      head = indent(block === '---' ? '___' : block, width)
      blocks.shift()
    }
  }
  if (blocks.length === 0) return head ? `${marker} ${head}` : marker
  // A nested list can follow the item's text without a blank line if it is recognised as a list there.
  const gap = text && /^(?:[-*]|1[.)]) \S/.test(blocks[0]!.text) ? '\n' : '\n\n'
  return `${marker} ${head}${indent(gap + join(blocks), Math.max(3, width))}`
}

const writers: Record<string, (block: Node, isOther: boolean) => string> = {
  paragraph: (block) => keptHtml(block) ?? (writeInline(block) || EMPTY_PARAGRAPH),
  heading: writeHeading,
  blockquote: writeQuote,
  bulletList: writeList,
  taskList: writeList,
  orderedList: writeList,
  codeBlock: writeCodeBlock,
  horizontalRule: () => '---',
  image: writeImage,
  table: writeTable,
  blockMath: writeMath,
  fileCard: writeFileCard,
}

interface WrittenBlock {
  node: Node
  text: string
  /** Whether this is a list with the alternative marker. */
  isOther: boolean
  /** The text between this block and the previous one. */
  gap: string
}

const listMarkers: Record<string, string> = { bulletList: '-', taskList: '-', orderedList: '1' }

/** Nodes are immutable, so their Markdown is cached. A change only affects the blocks that contain it. */
const written = [new WeakMap<Node, string>(), new WeakMap<Node, string>()]

function writeBlock(node: Node, isOther: boolean): string {
  const texts = written[Number(isOther)]!
  let text = texts.get(node)
  if (text === undefined) {
    text = writers[node.type.name]!(node, isOther)
    texts.set(node, text)
  }
  return text
}

/** Omits blocks without Markdown, such as files that are still uploading. */
function writeBlocks(nodes: readonly Node[]): WrittenBlock[] {
  const blocks: WrittenBlock[] = []
  for (const node of nodes) {
    const last = blocks.at(-1)
    const marker = listMarkers[node.type.name]
    const followsList = marker !== undefined && last !== undefined && listMarkers[last.node.type.name] === marker
    // Lists with and without checkboxes are separated by their checkboxes and don't need different markers.
    const isSameKind = followsList && last.node.type === node.type
    const isOther = followsList && last.isOther !== isSameKind
    const text = writeBlock(node, isOther)
    if (text) blocks.push({ node, text, isOther, gap: !last ? '' : followsList && !isSameKind ? '\n' : '\n\n' })
  }
  return blocks
}

const join = (blocks: WrittenBlock[]) => blocks.map(({ gap, text }, index) => (index > 0 ? gap : '') + text).join('')

/**
 * Converts a document to the stored Markdown. Empty paragraphs at its start and end are dropped, and so is the character NUL, at which
 * a database can cut off the text.
 */
export function writeMarkdown(document: Node): string {
  const blocks = writeBlocks(document.children)
  while (blocks[0]?.text === EMPTY_PARAGRAPH) blocks.shift()
  while (blocks.at(-1)?.text === EMPTY_PARAGRAPH) blocks.pop()
  return join(blocks).replaceAll('\0', '')
}

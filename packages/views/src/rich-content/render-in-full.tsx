import { isRightToLeft, showExactly, showPartExactly } from '@quorvel/core/lib/show-exactly.ts'
import { wordsIn } from '@quorvel/core/lib/words-in.ts'
import { detectLinks } from '@quorvel/ui/markdown/detect-links.ts'
import { isSafeAddress } from '@quorvel/ui/markdown/safe-address.ts'
import MarkdownIt, { type Token } from 'markdown-it'
import { cjk, CjkFriendlyState } from '../editor/schema/dialect/cjk-friendly-state.ts'
import { drawNodes } from './draw-tree.tsx'
import { limitParts } from './limit-parts.ts'
import { isElement, parseMarkdownTree, type TreeElement, type TreeNode } from './markdown-tree.ts'
import type { MarkdownRender } from './render-markdown.tsx'

/** Whether a word can begin or end beside this character, such as a blank or bracket. Undefined stands for the start or end of the text. */
const isEdge = (character = '') =>
  character === '' || cjk.test(character) || /[\s\p{Ps}\p{Pe}\p{Pi}\p{Pf}\p{Pd}"'*_~|]/u.test(character)

/** Only lets asterisks emphasise whole words. Those in `2*3*4`, `*.*` and `/a/*b*` would otherwise disappear. */
class WholeWordState extends CjkFriendlyState {
  override scanDelims(start: number, canSplitWord: boolean): ReturnType<CjkFriendlyState['scanDelims']> {
    const found = super.scanDelims(start, canSplitWord)
    const after = this.src.slice(start + found.length, this.posMax)
    return {
      ...found,
      can_open: found.can_open && isEdge(this.src[start - 1]) && !/^[./\\]/.test(after),
      can_close: found.can_close && isEdge(/^[.,:;!?]*([^]?)/.exec(after)?.[1]),
    }
  }
}

/** The parser for texts that must be shown completely. It only knows the listed syntax, and leaves all other text as it was written. */
const plainDialect = new MarkdownIt('zero').enable(
  'heading lheading list blockquote fence code hr table newline escape backticks emphasis strikethrough link image'.split(
    ' ',
  ),
)
plainDialect.inline.State = WholeWordState
plainDialect.normalizeLink = (address) => address
plainDialect.validateLink = (address) => isSafeAddress(address) && !/^(?:mention|slash):/i.test(address)

/** Lists with higher numbers and tables with more columns don't fit into the page, so their Markdown source is shown instead. */
const [HIGHEST_LIST_NUMBER, MOST_COLUMNS] = [999, 6]

const textOf = (nodes: readonly TreeNode[]): string =>
  nodes.map((node) => (typeof node === 'string' ? node : isElement(node) ? textOf(node.children) : '')).join('')

/**
 * Returns all text that the page shows for some nodes, in the order of the source. `step` is 1 for lists that are numbered 1, 2, 3, and
 * 0 for lists that repeat their first number, as Markdown allows.
 */
function shownText(nodes: readonly TreeNode[], step: number): string {
  const read = (node: TreeNode): string => {
    if (typeof node === 'string') return node
    if (!isElement(node))
      return 'leaf' in node && node.leaf.type === 'code' ? `${node.leaf.language ?? ''} ${node.leaf.code}` : ''
    const { tag, props, children } = node
    if (tag === 'img') return `${String(props['alt'])} ${String(props['src'])}`
    if (tag === 'input') return props['checked'] ? 'x' : ''
    if (tag === 'ol') {
      const start = Number(props['start'] ?? 1)
      return children.map((item, index) => `${start + index * step} ${read(item)}`).join('')
    }
    const text = children.map(read).join('')
    return tag === 'a' ? `${text} ${String(props['href'])}` : text
  }
  return nodes.map(read).join('')
}

const fits = (node: TreeNode): boolean => {
  if (!isElement(node)) return true
  const { tag, props, children } = node
  if (tag === 'ol' && Number(props['start'] ?? 1) + children.length > HIGHEST_LIST_NUMBER) return false
  return (tag !== 'tr' || children.length <= MOST_COLUMNS) && children.every(fits)
}

/** Turns the plain addresses in a text into links. */
function withLinks(text: string): TreeNode[] {
  let end = 0
  const nodes = detectLinks(text).flatMap((link) => {
    const before = text.slice(end, link.start)
    end = link.end
    return [before, { tag: 'a', props: { href: link.target }, children: [link.text] }]
  })
  return [...nodes, text.slice(end)]
}

const inDiv = (className: string, ...children: TreeNode[]): TreeElement => ({
  tag: 'div',
  props: { className },
  children,
})

/** Returns a table without the usual controls, which can hide rows. Its columns become narrower, so that nobody has to scroll it. */
const plainTable = (table: TreeElement) =>
  inDiv(
    '@container [&_:is(th,td)]:min-w-[min(5rem,15cqw)]',
    inDiv('tableWrapper', { ...table, props: { 'data-plain': '' } }),
  )

/** Adds what otherwise only shows on hover: the addresses of links and the languages of code. */
function complete(node: TreeNode, write = withLinks): TreeNode[] {
  if (typeof node === 'string') return write(node)
  if (!isElement(node)) {
    if (!('leaf' in node) || node.leaf.type !== 'code') return [node]
    const { language = '', code } = node.leaf
    const label = inDiv('mb-1 text-caption text-muted-foreground', language)
    const block = { leaf: { ...node.leaf, code: showExactly(code), isClosed: false } }
    return [inDiv('', ...(language ? [label] : []), block)]
  }
  const { tag, props } = node
  if (tag === 'img') return [`![${String(props['alt'])}](${String(props['src'])})`]
  const isLink = tag === 'a'
  const children = node.children.flatMap((child) =>
    complete(child, isLink || tag === 'code' ? (text) => [text] : write),
  )
  const shown = { ...node, children }
  if (tag === 'table') return [plainTable(shown)]
  const address = isLink && textOf(node.children) !== props['href'] && ` (${String(props['href'])})`
  return address
    ? [shown, { tag: 'span', props: { className: 'text-muted-foreground' }, children: [address] }]
    : [shown]
}

/** Elements that are within a line of text. All others start a new line. */
const inlineTag = /^(?:a|span|strong|em|s|code)$/

/** Replaces all texts in a tree. Calls `endLine` wherever a line of text ends. */
const replaceTexts = (nodes: readonly TreeNode[], replace: (text: string) => string, endLine: () => void): TreeNode[] =>
  nodes.map((node) => {
    if (typeof node === 'string') return replace(node)
    if (!isElement(node)) return node
    const isInline = inlineTag.test(node.tag)
    if (!isInline) endLine()
    const children = replaceTexts(node.children, replace, endLine)
    if (!isInline) endLine()
    return { ...node, children }
  })

/** Shows all texts in a tree exactly. As in the browser, the first letter of each line decides about its direction. */
function exact(nodes: readonly TreeNode[]): TreeNode[] {
  const lines = ['']
  const collect = (text: string) => (lines[lines.length - 1] += text)
  replaceTexts(nodes, collect, () => lines.push(''))
  const directions = lines.map(isRightToLeft)
  let line = 0
  const show = (text: string) => showPartExactly(text, directions[line]!)
  return replaceTexts(nodes, show, () => (line += 1))
}

/** Renders a block of a text. If the result wouldn't contain all words of the source, in the same order, returns the source. */
function renderBlock(source: string): TreeNode[] {
  const { nodes } = parseMarkdownTree(source, plainDialect)
  const words = wordsIn(source)
  const isComplete = nodes.every(fits) && [1, 0].some((step) => wordsIn(shownText(nodes, step)) === words)
  if (isComplete) return exact(nodes.flatMap((node) => complete(node)))
  return [{ tag: 'pre', props: {}, children: [showExactly(source.replace(/^\n+|\n+$/g, ''))] }]
}

/** Renders a text that a person approves and an agent then reads. What the page can't show completely, it shows as source. */
export function renderInFull(content: string): MarkdownRender {
  const processed = content.replace(/\r\n?/g, '\n')
  const tokens: Token[] = []
  plainDialect.block.parse(processed, plainDialect, {}, tokens)
  // A block contains all lines up to the next one, so that no line is left out.
  const starts = tokens.flatMap(({ level, map }) => (level === 0 && map ? map[0] : []))
  const lines = processed.split('\n')
  const blocks = [0, ...starts.slice(1)].map((start, index) => lines.slice(start, starts[index + 1]).join('\n'))
  return { processed, element: drawNodes(limitParts(blocks.flatMap(renderBlock))) }
}

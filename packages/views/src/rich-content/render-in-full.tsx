import { countLetters } from '@quorvel/core/lib/count-letters.ts'
import { showInvisible } from '@quorvel/core/lib/invisible-characters.ts'
import { breakLongWords } from '@quorvel/ui/lib/long-word.tsx'
import { isIssueIdentifier } from '@quorvel/ui/markdown/issue-identifiers.ts'
import { isSafeAddress } from '@quorvel/ui/markdown/safe-address.ts'
import { preprocessMarkdown } from '../editor/schema/preprocess-markdown.ts'
import { drawNodes } from './draw-tree.tsx'
import { limitParts } from './limit-parts.ts'
import { isElement, parseMarkdownTree, type TreeNode } from './markdown-tree.ts'
import { readingDialect } from './reading-dialect.ts'
import type { MarkdownRender } from './render-markdown.tsx'

const lengthOf = (text: string) => countLetters(readingDialect.utils.unescapeAll(text).replace(/<br\s*\/?>/gi, ''))

/**
 * Returns the text that readers can see, including link addresses and code languages, which show on hover. Its length is compared with
 * that of the source to detect hidden text. So an address that the source contains once, but several links use, is only added once.
 * `definitions` has these addresses.
 */
function visibleText(nodes: readonly TreeNode[], source: string, definitions: ReadonlySet<string>): string {
  const counted = new Set<string>()
  const read = (node: TreeNode): string => {
    if (typeof node === 'string') return node
    if ('html' in node) return node.html
    if (isElement(node)) {
      const text = node.children.map(read).join('')
      if (node.tag !== 'a' || !text.trim()) return node.props['checked'] ? 'x' : text
      const href = String(node.props['href'])
      if (!isSafeAddress(href) || /^(?:mention|slash):/.test(href)) return text
      const isCounted = counted.has(href) || source.includes(`<${text}>`)
      if (definitions.has(href)) counted.add(href)
      return isCounted ? text : text + href
    }
    const { leaf } = node
    if (leaf.type === 'code') return `${leaf.language ?? ''}${leaf.code}`
    // An identifier such as LRK-482 in plain text is rendered as a mention, but its text stays the same.
    const isPlain =
      leaf.type === 'mention' && leaf.kind === 'issue' && leaf.id === leaf.label && isIssueIdentifier(leaf.id)
    return isPlain ? `mentionissue${leaf.id}${leaf.label}` : ''
  }
  return nodes.map(read).join('')
}

/**
 * Replaces HTML, diagrams and previews by their source, which can contain more than they show. Adds the languages of code, which
 * otherwise only show on hover.
 */
function withSources(node: TreeNode): TreeNode {
  // The parser has replaced codes such as `&#8203;` by their characters.
  if (typeof node === 'string') return showInvisible(node)
  if ('html' in node)
    return {
      tag: node.html.endsWith('\n') ? 'p' : 'span',
      props: { className: 'whitespace-pre-wrap' },
      children: [node.html.trimEnd()],
    }
  if (isElement(node)) return { ...node, children: node.children.map(withSources) }
  if (node.leaf.type !== 'code') return node
  const { language } = node.leaf
  const label = {
    tag: 'p',
    props: { className: 'mb-1 text-caption text-muted-foreground' },
    children: [language ?? ''],
  }
  return {
    tag: 'div',
    props: {},
    children: [...(language ? [label] : []), { leaf: { ...node.leaf, isClosed: false } }],
  }
}

/**
 * Renders a text that a person approves and an agent then reads. If the page would show fewer letters than the text has, such as
 * without the title of a link, the source is shown.
 */
export function renderInFull(content: string, cdnDomain: string): MarkdownRender {
  const source = showInvisible(content)
  const options = { cdnDomain, autolinkIssueIdentifiers: true, keepsComments: true }
  const processed = preprocessMarkdown(source, options).replace(/\r\n?/g, '\n')
  const { nodes, definitions } = parseMarkdownTree(processed)
  const isComplete = lengthOf(visibleText(nodes, processed, definitions)) >= lengthOf(processed)
  return {
    processed,
    element: isComplete ? drawNodes(limitParts(nodes.map(withSources))) : <pre>{breakLongWords(source)}</pre>,
  }
}

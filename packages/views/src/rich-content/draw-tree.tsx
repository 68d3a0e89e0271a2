import { isAllowedFileCardHref } from '@quorvel/ui/markdown/file-cards.ts'
import { breakLongWords } from '@quorvel/ui/lib/long-word.tsx'
import { createElement, type ReactNode } from 'react'
import { Attachment } from '../editor/attachments/attachment.tsx'
import { isDynamicBlockLanguage } from '../editor/extensions/code-block/previewed-block.ts'
import { formatSlashCommandLabel } from '../editor/schema/slash-command.ts'
import type { DynamicBlockKind } from './blocks/dynamic-block-props.ts'
import { CodeBlockShell } from './code/code-block-shell.tsx'
import { CodeBlockStatic } from './code/code-block-static.tsx'
import { RichFenceBlock } from './code/rich-fence-block.tsx'
import { FootnoteReference, FootnoteReturn } from './footnote-links.tsx'
import { isElement, type Leaf, type TreeElement, type TreeNode } from './markdown-tree.ts'
import { RichLink } from './rich-link.tsx'
import { RichMath } from './rich-math.tsx'
import { RichMention } from './rich-mention.tsx'
import { RichTable } from './table/rich-table.tsx'

const drawFileCard = (href: string, filename: string, key: number) => (
  <Attachment key={key} attachment={{ kind: 'url', url: isAllowedFileCardHref(href) ? href : '', filename }} />
)

function drawLeaf(leaf: Leaf, key: number): ReactNode {
  switch (leaf.type) {
    case 'code': {
      const { code, language, title, isClosed, isPlain } = leaf
      // The last block of a message that is still arriving is incomplete and must not be shown as a preview.
      if (isClosed && isDynamicBlockLanguage(language))
        return <RichFenceBlock key={key} language={language as DynamicBlockKind} body={code} title={title} />
      if (isPlain) return <CodeBlockStatic key={key} language={language} body={code} />
      return (
        <CodeBlockShell key={key} language={language} code={code}>
          <CodeBlockStatic language={language} body={code} />
        </CodeBlockShell>
      )
    }
    case 'math':
      return <RichMath key={key} expression={leaf.expression} isDisplay={leaf.isDisplay} />
    case 'mention':
      return <RichMention key={key} type={leaf.kind} id={leaf.id} label={leaf.label} />
    case 'skill':
      return (
        <span key={key} className="slash-command" data-type="slash-command" data-id={leaf.id} data-label={leaf.label}>
          /{formatSlashCommandLabel(leaf.label)}
        </span>
      )
    case 'fileCard':
      return drawFileCard(leaf.href, leaf.filename, key)
    case 'footnoteReference':
      return <FootnoteReference key={key} number={leaf.number} />
    default:
      return <FootnoteReturn key={key} number={leaf.number} />
  }
}

const pixels = (value: unknown) => (/^\d+$/.test(String(value)) ? Number(value) : 0)

const textOf = (value: unknown) => (typeof value === 'string' ? value : '')

function drawImage({ src, alt, width, height }: Record<string, unknown>, key: number): ReactNode {
  const size = pixels(width) && pixels(height) ? { width: pixels(width), height: pixels(height) } : {}
  const image = { url: textOf(src), filename: textOf(alt), ...size }
  return <Attachment key={key} attachment={{ kind: 'url', forceKind: 'image', ...image }} />
}

function drawElement({ tag, props, children, source }: TreeElement, key: number): ReactNode {
  if (tag === 'img') return drawImage(props, key)
  const content = children.length > 0 ? drawNodes(children) : undefined
  if (tag === 'a')
    return (
      <RichLink key={key} {...props}>
        {content}
      </RichLink>
    )
  if (tag === 'table' && !('data-plain' in props))
    return (
      <RichTable
        key={key}
        node={source && { position: { start: { offset: source.start }, end: { offset: source.end } } }}
      >
        {content}
      </RichTable>
    )
  if (tag === 'div' && props['data-type'] === 'fileCard')
    return drawFileCard(textOf(props['data-href']), textOf(props['data-filename']), key)
  // Only HTML has this element here, because code blocks in Markdown are leaves. Its lines are wrapped, or many blanks could move a
  // part of a command out of sight.
  const wrapped = tag === 'pre' && { className: 'wrap-anywhere whitespace-pre-wrap' }
  return createElement(tag, { key, ...props, ...wrapped }, content)
}

/** Converts a parsed text to React elements. They have no state, so they can be cached and mounted in several places. */
export const drawNodes = (nodes: readonly TreeNode[]): ReactNode =>
  nodes.length === 1 && typeof nodes[0] === 'string'
    ? breakLongWords(nodes[0])
    : nodes.map((node, key) => {
        if (typeof node === 'string') return breakLongWords(node)
        if (isElement(node)) return drawElement(node, key)
        return 'leaf' in node ? drawLeaf(node.leaf, key) : node.html
      })

import { RecentlyUsedMap } from '@quorvel/core/lib/recently-used-map.ts'
import type { ReactNode } from 'react'
import { preprocessMarkdown } from '../editor/utils/preprocess-markdown.ts'
import { drawNodes } from './draw-tree.tsx'
import { parseMarkdownTree } from './markdown-tree.ts'
import { resolveHtml } from './raw-html.ts'

export interface MarkdownRender {
  /** The text that was parsed. Offsets of tables count in it, not in the stored text. */
  processed: string
  element: ReactNode
}

/** A stored text as elements. It is read by the editor's own parser, so what was written looks as it did while writing. */
export function renderMarkdown(content: string, cdnDomain: string): MarkdownRender {
  const prepared = preprocessMarkdown(content, { cdnDomain, autolinkIssueIdentifiers: true })
  const processed = prepared.replace(/\r\n?/g, '\n').replaceAll('\0', '\uFFFD')
  const { nodes, hasHtml } = parseMarkdownTree(processed)
  return { processed, element: drawNodes(hasHtml ? resolveHtml(nodes) : nodes) }
}

const RENDERED_MARKDOWN_LIMIT = 2000
const renderedMarkdown = new RecentlyUsedMap<string, MarkdownRender>(RENDERED_MARKDOWN_LIMIT)

/** For texts that nobody is writing at the moment. A row that comes back into sight shows the same elements without parsing again. */
export const cachedRenderMarkdown = (content: string, cdnDomain: string): MarkdownRender =>
  // Whether a link is a file depends on the host of uploaded files, which is known only after signing in.
  renderedMarkdown.getOrMake(`${cdnDomain}\0${content}`, () => renderMarkdown(content, cdnDomain))

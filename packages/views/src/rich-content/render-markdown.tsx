import { RecentlyUsedMap } from '@quorvel/core/lib/recently-used-map.ts'
import type { ReactNode } from 'react'
import { preprocessMarkdown } from '../editor/schema/preprocess-markdown.ts'
import { drawNodes } from './draw-tree.tsx'
import { limitParts } from './limit-parts.ts'
import { parseMarkdownTree } from './markdown-tree.ts'
import { resolveHtml } from './raw-html.ts'

export interface MarkdownRender {
  /** The text that was parsed. The offsets of tables refer to this and not to the stored text. */
  processed: string
  element: ReactNode
}

/** Renders a stored text. Uses the editor's parser, so that a text looks the same for reading and editing. */
export function renderMarkdown(content: string, cdnDomain: string): MarkdownRender {
  const prepared = preprocessMarkdown(content, { cdnDomain, autolinkIssueIdentifiers: true })
  const processed = prepared.replace(/\r\n?/g, '\n').replaceAll('\0', '\uFFFD')
  const { nodes, hasHtml } = parseMarkdownTree(processed)
  return { processed, element: drawNodes(limitParts(hasHtml ? resolveHtml(nodes) : nodes)) }
}

const RENDERED_MARKDOWN_LIMIT = 2000
const renderedMarkdown = new RecentlyUsedMap<string, MarkdownRender>(RENDERED_MARKDOWN_LIMIT)

/** For texts that aren't being edited. Rows that a list mounts again use the cached elements. */
export const cachedRenderMarkdown = (content: string, cdnDomain: string): MarkdownRender =>
  // The key includes the CDN's host name, because it determines which links are files. It is only known after sign-in.
  renderedMarkdown.getOrMake(`${cdnDomain}\0${content}`, () => renderMarkdown(content, cdnDomain))

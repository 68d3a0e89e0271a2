import { preprocessMarkdown } from '../editor/utils/preprocess-markdown.ts'
import { parseMarkdownChunked } from '../editor/schema/parse-markdown-chunked.ts'
import type { ReactNode } from 'react'
import { drawBlocks } from './draw-nodes.tsx'

/**
 * A stored text as elements. It is read by the editor's own reader, so what was written looks as it did while writing, and no HTML of a
 * text ever becomes an element.
 */
// placeholder: footnotes, formulas within a line, live diagrams, tables in a frame, cards at links, texts too long to be formatted
export const renderMarkdown = (markdown: string, cdnDomain: string): ReactNode =>
  markdown === ''
    ? null
    : drawBlocks(
        parseMarkdownChunked(preprocessMarkdown(markdown, { cdnDomain, autolinkIssueIdentifiers: true })).content,
      )

const RENDERED_MARKDOWN_LIMIT = 2000
/** The one that was shown longest ago comes first. */
const rendered = new Map<string, ReactNode>()

/** For texts that nobody is writing at the moment. Elements never change, so a row that comes back into sight shows the same ones. */
export function cachedRenderMarkdown(markdown: string, cdnDomain: string): ReactNode {
  // Whether a link is a file depends on the host of uploaded files, which is known only after signing in.
  const key = `${cdnDomain}\0${markdown}`
  const element = rendered.has(key) ? rendered.get(key) : renderMarkdown(markdown, cdnDomain)
  rendered.delete(key)
  rendered.set(key, element)
  if (rendered.size > RENDERED_MARKDOWN_LIMIT) rendered.delete(rendered.keys().next().value!)
  return element
}

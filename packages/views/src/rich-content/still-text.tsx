import { configStore } from '@quorvel/core/config/config-store.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import type { JSONContent } from '@tiptap/core'
import type { ReactNode } from 'react'
import { parseMarkdownChunked } from '../editor/schema/parse-markdown-chunked.ts'
import { preprocessMarkdown } from '../editor/utils/preprocess-markdown.ts'
import { drawBlocks } from './draw-nodes.tsx'

/** The editor lays out only a part of a long text, and so is the quicker one. */
const LONG_TEXT = 5000
/** These have frames of their own in the editor. */
const FRAMED = new Set(['image', 'fileCard', 'blockMath'])

const hasFramed = ({ type = '', content }: JSONContent): boolean => FRAMED.has(type) || !!content?.some(hasFramed)

/**
 * A text just as its editor will show it, for the moment until that is made: no letter moves when the editor takes its place. Nothing for
 * a text that only the editor can show so.
 */
export function drawStillText(markdown: string, placeholder: string, className?: string): ReactNode {
  if (markdown.length > LONG_TEXT) return undefined
  const text = parseMarkdownChunked(preprocessMarkdown(markdown, { cdnDomain: configStore.getState().cdnDomain }))
  if (hasFramed(text)) return undefined
  return (
    <div inert className={cn('written-content whitespace-break-spaces [font-variant-ligatures:none]', className)}>
      {markdown === '' ? <p className="text-faint-foreground">{placeholder}</p> : drawBlocks(text.content)}
    </div>
  )
}

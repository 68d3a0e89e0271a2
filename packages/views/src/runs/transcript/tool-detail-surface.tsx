/*
 * Shows masked text as a preformatted block that can fold if it's long. Given a language, the text
 * is highlighted into HTML; without HTML, it's rendered as plain text with long words broken. A
 * command uses the same block twice, the second time for its other arguments, if there are any.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { breakLongWords } from '@quorvel/ui/lib/long-word.tsx'
import { useMemo } from 'react'
import { highlightBlock } from '../../rich-content/highlight-code.ts'
import { FOLDED_LINES, FoldedSurface } from './folded-surface.tsx'

const FOLDED_CHARS = 1600

function isLongText(text: string): boolean {
  // Catches long text with few line breaks, such as a single line of 2000 characters, and spares
  // splitting it.
  if (text.length > FOLDED_CHARS) return true
  return text.split('\n').length > FOLDED_LINES
}

interface ToolDetailSurfaceProps {
  /** The text to show. Secrets in it must already be masked. */
  text: string
  language?: string | undefined
  /** For commands and messages: stronger colour, and wraps between words. */
  emphasis?: boolean
  note?: string | undefined
}

export function ToolDetailSurface({ text, language, emphasis = false, note }: ToolDetailSurfaceProps) {
  const html = useMemo(() => (language ? highlightBlock(text, language) : null), [text, language])
  const look = cn(
    'px-3 py-2 whitespace-pre-wrap select-text',
    emphasis ? 'wrap-anywhere text-foreground' : 'break-all text-muted-foreground',
  )
  // The content is a function, so the block is built only when `FoldedSurface` calls it.
  return (
    <FoldedSurface isLong={isLongText(text)} note={note}>
      {() =>
        html === null ? (
          <pre className={look}>{breakLongWords(text)}</pre>
        ) : (
          <pre className={cn('hljs', look)} dangerouslySetInnerHTML={{ __html: html }} />
        )
      }
    </FoldedSurface>
  )
}

interface CommandDetailSurfaceProps {
  command: string
  /** The call's other arguments, as JSON. */
  params?: string | undefined
}

export const CommandDetailSurface = ({ command, params }: CommandDetailSurfaceProps) => (
  <div className="flex flex-col gap-2">
    <ToolDetailSurface text={command} emphasis />
    {params && <ToolDetailSurface text={params} />}
  </div>
)

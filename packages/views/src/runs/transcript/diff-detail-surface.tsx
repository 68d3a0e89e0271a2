import { cn } from '@quorvel/core/lib/cn.ts'
import { useMemo, type ReactNode } from 'react'
import { highlightToLines, languageForPath } from '../../rich-content/highlight-code.ts'
import type { DiffLine } from './diff-trace-lines.ts'
import { FOLDED_LINES, FoldedSurface } from './folded-surface.tsx'
import { redactSecrets } from './redact-secrets.ts'

const sides = ['add', 'remove', 'context'] as const
type Side = (typeof sides)[number]

/** Highlighted HTML lines of each side. Null if a side can't be highlighted. */
export type HighlightedSides = Record<Side, string[] | null>

/** Masks all lines as one text, because a secret such as a private key can span several lines. */
function maskLines(lines: readonly DiffLine[]): DiffLine[] {
  const texts = redactSecrets(lines.map(({ kind, text }) => (kind === 'gap' ? '' : text)).join('\n')).split('\n')
  return lines.map((line, index) => ({ ...line, text: texts[index] ?? '' }))
}

/** Highlights each side separately, because a mix of old and new lines isn't valid code. */
function highlightSides(lines: readonly DiffLine[], path: string): HighlightedSides | undefined {
  const language = languageForPath(path)
  if (!language) return undefined
  const highlight = (side: Side) => {
    const texts = lines.flatMap(({ kind, text }) => (kind === side ? text : []))
    return texts.length > 0 ? highlightToLines(texts.join('\n'), language) : null
  }
  return { add: highlight('add'), remove: highlight('remove'), context: highlight('context') }
}

const gutterSigns = { add: '+', remove: '-', context: ' ' }
const rowClass = { add: 'bg-success-wash', remove: 'bg-destructive-wash', context: '' }
const plainClass = { add: 'text-success', remove: 'text-destructive', context: 'text-muted-foreground' }

/** `lines` must already be masked. */
export function renderDiffRows(lines: readonly DiffLine[], highlighted: HighlightedSides | undefined): ReactNode[] {
  const next = { add: 0, remove: 0, context: 0 }
  return lines.map(({ kind, text }, index) => {
    if (kind === 'gap')
      return (
        <div key={index} aria-hidden className="px-2 text-faint-foreground select-none">
          {'  ⋯'}
        </div>
      )
    const html = highlighted?.[kind]?.[next[kind]]
    next[kind] += 1
    return (
      // Wrapped lines are indented past the sign.
      <div key={index} data-diff={kind} className={cn('pr-2 pl-[calc(0.5rem+2ch)] -indent-[2ch]', rowClass[kind])}>
        <span aria-hidden className={cn('select-none', plainClass[kind])}>
          {gutterSigns[kind]}{' '}
        </span>
        {html === undefined ? (
          <span className={plainClass[kind]}>{text}</span>
        ) : (
          <span className="hljs" dangerouslySetInnerHTML={{ __html: html }} />
        )}
      </div>
    )
  })
}

interface LineCountsProps {
  added?: number
  removed?: number
}

/** Line counts like "+38 -12". Leaves out zeros. */
export const LineCounts = ({ added = 0, removed = 0 }: LineCountsProps) => (
  <p className="flex gap-2 font-mono text-caption tabular-nums empty:hidden">
    {added > 0 && <span className="text-success">+{added}</span>}
    {removed > 0 && <span className="text-destructive">-{removed}</span>}
  </p>
)

interface DiffDetailSurfaceProps {
  lines: readonly DiffLine[]
  path: string
}

/** The number of lines to render while the block is collapsed. Enough to fill it. */
const DRAWN_WHILE_FOLDED = 40

export function DiffDetailSurface({ lines, path }: DiffDetailSurfaceProps) {
  const masked = useMemo(() => maskLines(lines), [lines])
  const highlighted = useMemo(() => highlightSides(masked, path), [masked, path])
  const count = (side: Side) => lines.filter(({ kind }) => kind === side).length
  return (
    <div className="flex flex-col gap-1.5">
      <LineCounts added={count('add')} removed={count('remove')} />
      <FoldedSurface isLong={lines.length > FOLDED_LINES}>
        {(isFolded) => (
          <div className="py-1.5 wrap-anywhere whitespace-pre-wrap select-text">
            {renderDiffRows(isFolded ? masked.slice(0, DRAWN_WHILE_FOLDED) : masked, highlighted)}
          </div>
        )}
      </FoldedSurface>
    </div>
  )
}

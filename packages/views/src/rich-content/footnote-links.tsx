import { useT } from '@quorvel/core/lib/use-t.ts'
import { prefersReducedMotion } from '@quorvel/ui/lib/motion.ts'
import { CornerDownLeft } from 'lucide-react'
import type { MouseEvent } from 'react'

/** Searches inside the text instead of using ids, because the same text can be on a page twice. */
function goTo(event: MouseEvent, attribute: string, number: number): void {
  const target = event.currentTarget
    .closest('.written-content')
    ?.querySelector<HTMLElement>(`[${attribute}="${number}"]`)
  target?.scrollIntoView({ block: 'nearest', behavior: prefersReducedMotion() ? 'instant' : 'smooth' })
  target?.focus({ preventScroll: true })
}

export function FootnoteReference({ number }: { number: number }) {
  const { t } = useT('editor')
  return (
    <sup>
      <button
        type="button"
        data-footnote-reference={number}
        aria-label={t(($) => $.footnote.open, { number })}
        className="px-0.5 text-brand hover:underline"
        onClick={(event) => goTo(event, 'data-footnote-return', number)}
      >
        {number}
      </button>
    </sup>
  )
}

export function FootnoteReturn({ number }: { number: number }) {
  const { t } = useT('editor')
  return (
    <button
      type="button"
      data-footnote-return={number}
      aria-label={t(($) => $.footnote.back)}
      className="align-middle text-muted-foreground hover:text-foreground"
      onClick={(event) => goTo(event, 'data-footnote-reference', number)}
    >
      <CornerDownLeft size={14} />
    </button>
  )
}

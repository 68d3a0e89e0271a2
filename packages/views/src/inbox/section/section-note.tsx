/*
 * Provides the single-line notes and the "show more" button that stand among the rows of the inbox
 * section. The notes for a failed load and for filters without matches both build on one general
 * note, and share its row layout and indentation with the button. Only clearing the filters
 * touches a store; the other actions are passed in by the caller.
 */
import { useInboxFilterStore } from '@quorvel/core/inbox/filters/inbox-filter-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import type { ReactNode } from 'react'
import { PANEL_ROW_CLASS, panelRowStateClass } from '../../layout/list-column/panel-row.ts'

/** Aligns the text with the titles of the rows. */
const indented = 'pl-9.5 text-caption font-normal'

interface SectionNoteProps {
  children: ReactNode
  /**
   * Its presence also gives the note the role `alert`, so screen readers announce a failure but
   * not a list that is merely empty.
   */
  retry?: { label: string; busy: boolean; run: () => void }
  /** An additional button at the end. */
  action?: ReactNode
}

/** Shown instead of a list that is empty or couldn't be loaded. */
export const SectionNote = ({ children, retry, action }: SectionNoteProps) => (
  <div role={retry && 'alert'} className={`${PANEL_ROW_CLASS} ${indented} text-faint-foreground`}>
    <span className="min-w-0 flex-1 truncate">{children}</span>
    {retry && (
      <Button size="xs" variant="ghost" disabled={retry.busy} onClick={retry.run}>
        {retry.label}
      </Button>
    )}
    {action}
  </div>
)

interface LoadFailedNoteProps {
  /**
   * Disables the button while a request is running, so that it can't be clicked repeatedly.
   */
  busy: boolean
  onRetry: () => void
}

export function LoadFailedNote({ busy, onRetry }: LoadFailedNoteProps) {
  const { t } = useT('inbox')
  return (
    <SectionNote retry={{ label: t(($) => $.list.retry), busy, run: onRetry }}>
      {t(($) => $.errors.load_failed)}
    </SectionNote>
  )
}

/** Shown if the filters match no notification. */
export function NoMatchesNote({ wsId }: { wsId: string }) {
  const { t } = useT('inbox')
  // Clears the filters of the given workspace only.
  const clearFilters = useInboxFilterStore((state) => state.clearFilters)
  return (
    <SectionNote
      action={
        <Button size="xs" variant="ghost" onClick={() => clearFilters(wsId)}>
          {t(($) => $.filters.clear)}
        </Button>
      }
    >
      {t(($) => $.filters.empty)}
    </SectionNote>
  )
}

interface SectionMoreButtonProps {
  expanded: boolean
  /** The number of hidden rows. */
  hidden: number
  /**
   * The button keeps no state, so the caller has to flip `expanded`.
   */
  onToggle: () => void
}

export function SectionMoreButton({ expanded, hidden, onToggle }: SectionMoreButtonProps) {
  const { t } = useT('layout')
  // `hidden` only appears in the label while the list is collapsed, so its value doesn't matter
  // once it is expanded.
  return (
    <button
      type="button"
      aria-expanded={expanded}
      onClick={onToggle}
      className={`${PANEL_ROW_CLASS} ${panelRowStateClass(false)} ${indented}`}
    >
      {expanded ? t(($) => $.sidebar.show_fewer_pins) : t(($) => $.sidebar.show_more_pins, { count: hidden })}
    </button>
  )
}

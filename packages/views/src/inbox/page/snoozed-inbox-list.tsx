import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { SnoozedInboxEntry } from '@quorvel/core/types/inbox.ts'
import { Skeleton } from '@quorvel/ui/components/skeleton.tsx'
import { AlarmClock } from 'lucide-react'
import { WorkspaceStatusIcon } from '../../issues/glyphs/workspace-status-icon.tsx'
import { CollectionPageState } from '../../layout/collection-list/collection-page-state.tsx'
import { useSnoozeTime } from '../rows/notification-texts.ts'
import { useSnoozedIssue } from '../section/snoozed-section-list.tsx'

interface SnoozedInboxListProps {
  wsId: string
  rows: readonly SnoozedInboxEntry[]
  selectedKey: string | null
  onSelect: (issueId: string) => void
}

/** The snoozed issues, sorted by the time at which they return to the inbox. Opening one doesn't end its snooze. */
export function SnoozedInboxList({ wsId, rows, selectedKey, onSelect }: SnoozedInboxListProps) {
  const { t } = useT('inbox')
  if (rows.length === 0)
    return (
      <CollectionPageState
        size="compact"
        icon={AlarmClock}
        title={t(($) => $.snooze.view_empty)}
        description={t(($) => $.snooze.view_empty_description)}
      />
    )
  return (
    <ul className="min-h-0 flex-1 overflow-y-auto px-2 pb-2">
      {rows.map((entry) => (
        <li key={entry.issue_id}>
          <SnoozedInboxRow
            wsId={wsId}
            entry={entry}
            selected={entry.issue_id === selectedKey}
            onSelect={() => onSelect(entry.issue_id)}
          />
        </li>
      ))}
    </ul>
  )
}

interface SnoozedInboxRowProps {
  wsId: string
  entry: SnoozedInboxEntry
  selected: boolean
  onSelect: () => void
}

function SnoozedInboxRow({ wsId, entry, selected, onSelect }: SnoozedInboxRowProps) {
  const { t } = useT('inbox')
  const snoozeTime = useSnoozeTime()
  const { title, status, identifier } = useSnoozedIssue(wsId, entry)
  const time = snoozeTime(entry.snoozed_until)
  return (
    <button
      type="button"
      aria-current={selected || undefined}
      onClick={onSelect}
      className={cn(
        'flex w-full items-start gap-3 rounded-nav-item px-3 py-2.5 text-left focus-inset',
        selected ? 'bg-accent' : 'hover:bg-surface-hover',
      )}
    >
      {status ? (
        <WorkspaceStatusIcon wsId={wsId} status={status} className="mt-0.5" />
      ) : (
        <Skeleton className="mt-0.5 size-4 flex-none rounded-full" />
      )}
      <span className="flex min-w-0 flex-1 flex-col gap-0.5">
        <span className="flex min-w-0 items-baseline gap-2">
          {title ? <span className="truncate">{title}</span> : <Skeleton className="h-4 w-2/3" />}
          <span className="flex-none font-mono text-caption text-faint-foreground tabular-nums">{identifier}</span>
        </span>
        <span className="flex items-center gap-1 text-caption text-muted-foreground">
          <AlarmClock size={12} aria-hidden />
          {t(($) => $.snooze.back_at, { time })}
          {entry.updates > 0 && ` · ${t(($) => $.snooze.updates, { count: entry.updates })}`}
        </span>
      </span>
    </button>
  )
}

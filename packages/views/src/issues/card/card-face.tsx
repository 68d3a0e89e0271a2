import type { IssueUpdate } from '@quorvel/core/api/endpoints/issues.ts'
import { PriorityIcon } from '../glyphs/priority-icon.tsx'
import { descriptionPreview } from '../chips/description-preview.ts'
import { IssueBlockedMarker } from '../relations/issue-blocked-marker.tsx'
import { IssueDuplicateOfMarker } from '../relations/issue-duplicate-of-marker.tsx'
import { CLIPPED_TEXTS } from '../surface/facts/clipped-texts.ts'
import { IssueAgentActivityIndicator } from '../../runs/issue-agent-activity-indicator.tsx'
import type { IssueFacts } from '../surface/facts/page-facts.ts'
import type { BoardCardContentProps } from './board-card-content.tsx'
import { CardChips } from './card-chips.tsx'
import { CardMeta } from './card-meta.tsx'
import { CardPicker } from './card-picker.tsx'

interface CardFaceProps extends BoardCardContentProps {
  facts: IssueFacts
}

/** The props of a card's rows. */
export interface CardRowProps extends Omit<CardFaceProps, 'editable'> {
  /** Undefined if the card can't be edited. */
  onUpdate: ((patch: IssueUpdate) => void) | undefined
}

export function CardFace({ issue, facts, editable = false, ...beside }: CardFaceProps) {
  const { shows, actions } = facts.page
  const { change } = actions
  const onUpdate = editable && change ? (patch: IssueUpdate) => change(issue, patch) : undefined
  const preview = shows.description && issue.description ? descriptionPreview(issue.description) : ''
  const row = { issue, facts, onUpdate, ...beside }
  return (
    <div
      data-qv="board-card"
      data-status={issue.status}
      data-priority={issue.priority}
      data-assignee-type={issue.assignee_type ?? 'none'}
      className={look}
    >
      <div className="flex min-h-4 items-center gap-1.5 text-caption text-muted-foreground">
        {shows.priority && issue.priority !== 'none' && <Priority {...row} />}
        <span translate="no" className="truncate font-mono text-faint-foreground">
          {issue.identifier}
        </span>
        <IssueBlockedMarker issue={issue} />
        <IssueDuplicateOfMarker issue={issue} insideLink />
        {facts.activity && (
          <span className="ml-auto flex flex-none">
            <IssueAgentActivityIndicator activity={facts.activity} page={facts.page} />
          </span>
        )}
      </div>
      <p dir="auto" className="line-clamp-2 text-body text-pretty wrap-anywhere">
        {issue.title}
      </p>
      {preview && <p className="truncate text-caption text-muted-foreground">{preview}</p>}
      <CardChips {...row} />
      <CardMeta {...row} />
    </div>
  )
}

const look = [
  'flex flex-col gap-2 rounded-board-card border border-surface-border bg-surface',
  'px-[var(--board-card-padding-x,0.625rem)] py-[var(--board-card-padding-y,var(--space-sm,0.75rem))]',
  '[box-shadow:var(--board-card-shadow,var(--surface-shadow))]',
  'group-hover/card:bg-surface-hover group-has-data-popup-open/card:bg-surface-hover',
  'group-data-popup-open/card:bg-surface-hover',
  'group-data-cursor/card:border-ring group-data-cursor/card:bg-surface-hover',
  'group-data-peeked/card:border-brand group-data-peeked/card:outline group-data-peeked/card:outline-brand',
  // Inside the card's border, because the column clips everything outside.
  '-outline-offset-2',
  CLIPPED_TEXTS,
].join(' ')

function Priority({ issue, facts, onUpdate }: CardRowProps) {
  const { priority } = issue
  const label = facts.page.t(($) => $.priority[priority])
  const icon = <PriorityIcon priority={priority} />
  if (!onUpdate)
    return (
      <span role="img" aria-label={label}>
        {icon}
      </span>
    )
  return (
    <CardPicker
      {...{ issue, onUpdate }}
      field="priority"
      tooltip={label}
      trigger={
        <button type="button" aria-label={label} className="rounded-xs">
          {icon}
        </button>
      }
    />
  )
}

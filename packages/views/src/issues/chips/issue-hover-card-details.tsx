/*
 * Renders the body of the card for one issue that has already been loaded: a status line, the
 * title, a short description, the property list and a footer with the creator and the dates. The
 * exported component passes the same record to each section, and the sections look up what the
 * record doesn't hold, such as a status label or an actor's name, through their own hooks. Loading
 * and missing issues aren't handled here, so the caller needs a record first.
 */
import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { useStatusLabel } from '@quorvel/core/issue-statuses/use-status-label.ts'
import { issueStatusCategory } from '@quorvel/core/issues/status-category.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useTimeAgo } from '@quorvel/core/lib/use-time-ago.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { PriorityIcon } from '../glyphs/priority-icon.tsx'
import { WorkspaceStatusIcon } from '../glyphs/workspace-status-icon.tsx'
import { descriptionPreview } from './description-preview.ts'
import { IssueHoverCardProperties } from './issue-hover-card-properties.tsx'

/** The content of an issue's hover card. */
export function IssueHoverCardDetails({ issue }: { issue: Issue }) {
  // A missing or empty description skips the preview. If the preview itself comes out empty, the
  // check on `snippet` below drops the paragraph too, so no empty gap is left in the column.
  const snippet = issue.description && descriptionPreview(issue.description)
  return (
    <div className="flex flex-col gap-2">
      <Standing issue={issue} />
      <p className="text-title-sm wrap-anywhere">{issue.title}</p>
      {snippet && <p className="line-clamp-2 wrap-anywhere text-muted-foreground">{snippet}</p>}
      <IssueHoverCardProperties issue={issue} />
      <Origin issue={issue} />
    </div>
  )
}

/**
 * The status label is the part that shrinks: the identifier and the priority are `flex-none`, and
 * `ml-auto` pushes the priority to the right edge. A priority of `none` is left out just like a
 * missing one.
 */
function Standing({ issue: { identifier, status, status_category, priority } }: { issue: Issue }) {
  const { t } = useT('issues')
  const ws = useWorkspaceId()
  const labelOf = useStatusLabel(ws)
  return (
    <div className="flex items-center gap-1.5 text-caption">
      <WorkspaceStatusIcon
        status={status}
        category={issueStatusCategory({ status, status_category })}
        className="size-3.5"
      />
      <span translate="no" className="flex-none font-mono font-medium text-muted-foreground">
        {identifier}
      </span>
      <span aria-hidden className="text-faint-foreground">
        ·
      </span>
      <span className="truncate">{labelOf(status)}</span>
      {priority && priority !== 'none' && (
        <span className="ml-auto flex flex-none items-center gap-1 pl-2">
          <PriorityIcon priority={priority} />
          {t(($) => $.priority[priority])}
        </span>
      )}
    </div>
  )
}

/**
 * A creator is identified by type and id together. If either is missing, the avatar and the name
 * are left out and the footer shows only the dates.
 */
function Origin({ issue }: { issue: Issue }) {
  const { t } = useT('issues')
  const { getActorName } = useActorName()
  const timeAgo = useTimeAgo()
  const { creator_type: type, creator_id: id, created_at, updated_at } = issue
  return (
    <div className="flex flex-wrap items-center gap-x-2 gap-y-1 border-t border-border pt-2 text-caption text-muted-foreground">
      {type && id && (
        <span className="flex min-w-0 items-center gap-1.5">
          <ActorAvatar actorType={type} actorId={id} size="xs" profileLink={false} />
          <span className="truncate text-foreground">{getActorName(type, id)}</span>
        </span>
      )}
      <span>
        {t(($) => $.hover_card.created_updated, { created: timeAgo(created_at), updated: timeAgo(updated_at) })}
      </span>
    </div>
  )
}

/*
 * Builds the content of the hover card from the issue it is given: a heading with counts, links to
 * the first blockers, notes about blockers without a row, and a closing line from
 * `useAfterBlockers`. Each row is a link of its own that keeps presses to itself.
 */
import { issueRouteRef } from '@quorvel/core/issues/refs/issue-ref.ts'
import { issueRelations } from '@quorvel/core/issues/relations/issue-relations.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import type { Issue, IssueBlockerRef } from '@quorvel/core/types/issue.ts'
import { stopPropagation } from '@quorvel/ui/lib/event-handlers.ts'
import { AppLink } from '../../navigation/app-link.tsx'
import { WorkspaceStatusIcon } from '../glyphs/workspace-status-icon.tsx'
import { useAfterBlockers } from './use-after-blockers.ts'

const MARKER_MAX_ROWS = 8

/** The hover card of a blocked issue: lists the issues that block it, and says what happens when they are finished. */
export function IssueBlockedMarkerCard({ issue }: { issue: Issue }) {
  const { t } = useT('issues')
  const { blockedBy, restricted, finished, total } = issueRelations(issue)
  // Open blockers come first, so that the row limit cuts finished ones before open ones.
  // `blockedBy` leaves out closed blockers, so adding them here lists none twice. With QRV-2
  // closed and QRV-3 open, the order is QRV-3, QRV-2.
  const blockers = [...blockedBy, ...(issue.blocked_by ?? []).filter(({ closed }) => closed)]
  // Zero or negative when all blockers fit, and then no line is shown. Eleven blockers give 3.
  // Blockers that the reader may not see are not in this number, because they have their own line.
  const more = blockers.length - MARKER_MAX_ROWS
  return (
    <div className="flex flex-col text-label font-normal">
      <p className="px-2 pt-1 pb-1.5 font-medium">
        {t(($) => $.waiting.marker_title, { count: issue.blocked_count ?? 0 })}
        {finished > 0 && (
          <span className="font-normal text-muted-foreground">
            {' · '}
            {t(($) => $.waiting.marker_ended, { finished, total })}
          </span>
        )}
      </p>
      {blockers.slice(0, MARKER_MAX_ROWS).map((blocker) => (
        <BlockerLink key={blocker.id} blocker={blocker} />
      ))}
      {more > 0 && (
        <p className="px-2 py-1 text-caption text-muted-foreground">
          {t(($) => $.waiting.marker_more, { count: more })}
        </p>
      )}
      {restricted > 0 && (
        <p className="px-2 py-1 text-caption text-muted-foreground">
          {t(($) => $.waiting.restricted, { count: restricted })}
        </p>
      )}
      <p className="mt-1 border-t border-border px-2 pt-2 pb-1 text-caption text-muted-foreground">
        {useAfterBlockers(issue)}
      </p>
    </div>
  )
}

/**
 * React events bubble through the component tree, even out of a portal. Without the two stops, a
 * press on this link would also reach the row or card that shows the marker.
 */
function BlockerLink({ blocker }: { blocker: IssueBlockerRef }) {
  const paths = useWorkspacePaths()
  return (
    <AppLink
      href={paths.issueDetail(issueRouteRef(blocker))}
      title={blocker.title}
      newTabTitle={blocker.identifier}
      onMouseDown={stopPropagation}
      onPointerDown={stopPropagation}
      className="flex h-8 items-center gap-2 rounded-sm px-2 hover:bg-accent"
    >
      <WorkspaceStatusIcon status={blocker.status} className="size-3.5" />
      <span translate="no" className="flex-none font-mono text-caption text-muted-foreground">
        {blocker.identifier}
      </span>
      <span className={cn('truncate', blocker.closed && 'text-muted-foreground')}>{blocker.title}</span>
    </AppLink>
  )
}

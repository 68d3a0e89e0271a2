/*
 * Loads the recent issues of a squad and shows them as links with status and time of last update.
 * The query result passes through `useShownOrder` before it is rendered, and the section then
 * picks one of four views: placeholder, failure with a retry, empty notice or list.
 */
import { issueRouteRef } from '@quorvel/core/issues/refs/issue-ref.ts'
import { useStatusLabel } from '@quorvel/core/issue-statuses/use-status-label.ts'
import { useShownOrder } from '@quorvel/core/issues/surface/branches/use-shown-order.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useTimeAgo } from '@quorvel/core/lib/use-time-ago.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { squadRecentWorkOptions } from '@quorvel/core/squads/squad-queries.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { Skeleton } from '@quorvel/ui/components/skeleton.tsx'
import { useQuery } from '@tanstack/react-query'
import { List } from 'lucide-react'
import { WorkspaceStatusIcon } from '../../issues/glyphs/workspace-status-icon.tsx'
import {
  ObjectSection,
  ObjectSectionCard,
  ObjectSectionEmpty,
  ObjectSectionFailure,
} from '../../layout/object-page/object-section.tsx'
import { AppLink } from '../../navigation/app-link.tsx'

/**
 * A constant outside the component, so that `useShownOrder` gets the same array on each render
 * while there is no data. A literal `[]` in the call would be a new array every time.
 */
const noIssues: Issue[] = []

/** Lists the issues on which a squad has worked recently. */
export function SquadRecentWorkSection({ squadId }: { squadId: string }) {
  const { t } = useT('squads')
  const ws = useWorkspaceId()
  const paths = useWorkspacePaths()
  const timeAgo = useTimeAgo()
  const statusLabel = useStatusLabel(ws)
  // The view depends on `data` and not on an error flag. If a later refetch fails, the issues
  // loaded before stay visible, and the failure with its retry button appears when there is
  // nothing to show.
  const { data, isPending, isStale, refetch } = useQuery(squadRecentWorkOptions(ws, squadId))
  // The hook must run on every render, so it comes before the choice of view and needs a fallback
  // for missing data. It gets the squad's id once the data is fresh, and undefined as long as the
  // query counts it as stale.
  const issues = useShownOrder(data ?? noIssues, isStale ? undefined : squadId)
  return (
    <ObjectSection title={t(($) => $.detail.recent_work)}>
      {isPending ? (
        <Skeleton className="h-24 w-full" />
      ) : !data ? (
        <ObjectSectionFailure
          text={t(($) => $.detail.recent_work_failed)}
          retryLabel={t(($) => $.page.try_again)}
          onRetry={() => void refetch()}
        />
      ) : issues.length === 0 ? (
        <ObjectSectionEmpty icon={List} description={t(($) => $.detail.recent_work_empty)} />
      ) : (
        <ObjectSectionCard>
          {issues.map((issue) => (
            <AppLink
              key={issue.id}
              href={paths.issueDetail(issueRouteRef(issue))}
              newTabTitle={issue.title}
              className="flex h-10 items-center gap-2.5 px-3 hover:bg-surface-hover"
            >
              <WorkspaceStatusIcon status={issue.status} category={issue.status_category} />
              <span className="flex-none font-mono text-caption text-muted-foreground">{issue.identifier}</span>
              <span className="min-w-0 flex-1 truncate">{issue.title}</span>
              <span className="flex-none text-caption text-muted-foreground">
                {statusLabel(issue.status)}
                {issue.updated_at && ` · ${timeAgo(issue.updated_at)}`}
              </span>
            </AppLink>
          ))}
        </ObjectSectionCard>
      )}
    </ObjectSection>
  )
}

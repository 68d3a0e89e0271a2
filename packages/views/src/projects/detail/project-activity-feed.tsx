/*
 * Lists what happened to the issues of a project, one row per change. The feed joins the pages
 * loaded so far into one list, cuts it to the limit, and then shows placeholders, an error with a
 * retry button, a note that there is nothing yet, or the rows. Each row turns its entry into a
 * sentence with the formatter for wakeups or the one for other issue activity, and links to the
 * issue concerned.
 */
import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import type { ProjectActivityEntry } from '@quorvel/core/api/endpoints/projects.ts'
import { useStatusLabel } from '@quorvel/core/issue-statuses/use-status-label.ts'
import { WAKEUP_ACTIVITY_ACTIONS } from '@quorvel/core/issue-wakeups/wakeup-events.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Skeleton } from '@quorvel/ui/components/skeleton.tsx'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { formatWakeupActivity } from '../../issue-wakeups/timeline/wakeup-activity.ts'
import { useWakeupText } from '../../issue-wakeups/use-wakeup-text.ts'
import { WorkspaceStatusIcon } from '../../issues/glyphs/workspace-status-icon.tsx'
import { formatActivity } from '../../issues/timeline/activity/format-activity.ts'
import { ObjectPageBody, ObjectPageColumn } from '../../layout/object-page/object-page.tsx'
import { RelativeTime } from '../../layout/relative-time.tsx'
import { AppLink } from '../../navigation/app-link.tsx'
import { useProjectActivity } from './use-project-activity.ts'

interface ProjectActivityFeedProps {
  projectId: string
  /** The maximum number of entries. If set, older ones can't be loaded. */
  limit?: number
  /**
   * Uses smaller text, tighter gaps and lower placeholders.
   */
  dense?: boolean
}

/** Lists the changes to a project's issues, newest first. */
export function ProjectActivityFeed({ projectId, limit, dense = false }: ProjectActivityFeedProps) {
  const { t } = useT('projects')
  const activity = useProjectActivity(projectId)
  // Shows as many placeholders as there can be entries, or 4 without a limit, so that the layout
  // moves less when the entries arrive.
  if (activity.isPending)
    return (
      <div aria-busy className="flex flex-col gap-2">
        {Array.from({ length: limit ?? 4 }, (_, row) => (
          <Skeleton key={row} className={dense ? 'h-8 w-full' : 'h-10 w-full'} />
        ))}
      </div>
    )
  // Without a limit, slice gets undefined as its end and keeps everything. With a limit of 5 and a
  // first page of 20 entries, 5 remain. There is no data after a failed first load, which gives an
  // empty list.
  const entries = (activity.data?.pages ?? []).flatMap((page) => page.entries).slice(0, limit)
  const textClass = cn('text-muted-foreground', dense ? 'text-caption' : 'text-body')
  // The error takes over only if there is nothing to show, so entries that are already loaded stay
  // visible when a later request fails. This check has to precede the one for an empty list, or a
  // failed load would be reported as no activity.
  if (entries.length === 0 && activity.isError)
    return (
      <div role="alert" className="flex flex-wrap items-center gap-2">
        <span className={textClass}>{t(($) => $.detail.activity.load_failed)}</span>
        <Button variant="outline" size="xs" onClick={() => void activity.refetch()}>
          {t(($) => $.page.retry)}
        </Button>
      </div>
    )
  if (entries.length === 0) return <p className={textClass}>{t(($) => $.detail.activity.empty)}</p>
  // The button for more entries is left out if a limit is set, because the slice above would hide
  // whatever it loads.
  return (
    <>
      <ol className={cn('flex flex-col', dense ? 'gap-2.5' : 'gap-4')}>
        {entries.map((entry) => (
          <ActivityRow key={entry.id} entry={entry} dense={dense} />
        ))}
      </ol>
      {limit === undefined && activity.hasNextPage && (
        <Button
          variant="ghost"
          size="sm"
          className="mt-4 -ml-2.5"
          loading={activity.isFetchingNextPage}
          onClick={() => void activity.fetchNextPage()}
        >
          {t(($) => $.detail.activity.load_more)}
        </Button>
      )}
    </>
  )
}

function ActivityRow({ entry, dense }: { entry: ProjectActivityEntry; dense: boolean }) {
  // The sentences about changes come from the 'issues' texts, unlike those of the feed around
  // them, which come from 'projects'.
  const { t } = useT('issues')
  const locale = useLocale()
  const { getActorName } = useActorName()
  const resolveStatusLabel = useStatusLabel(useWorkspaceId())
  const wakeupText = useWakeupText()
  const paths = useWorkspacePaths()
  const { actor_type: type, actor_id: id, issue_title: title } = entry
  // Both formatters take an activity of the issue timeline, so the entry is given that type. It is
  // set last and would override a type of the entry's own.
  const activity = { ...entry, type: 'activity' as const }
  // Selects the formatter and helps decide whether the actor is named. A wakeup action by the
  // system starts without a name, one by another actor has it, and other changes by the system
  // have it too.
  const isWakeup = WAKEUP_ACTIVITY_ACTIONS.has(entry.action)
  // The avatar is deliberately not a link, so the issue is the row's only link target. Its address
  // uses the identifier, such as a short key, and falls back to the issue's id if the identifier
  // is empty.
  return (
    <li className="flex items-start gap-2">
      <ActorAvatar actorType={type} actorId={id} size="xs" className="mt-0.5" profileLink={false} />
      <div className="min-w-0 flex-1">
        <p className={cn('wrap-anywhere text-muted-foreground', dense ? 'text-caption' : 'text-body')}>
          {/* The text of a wakeup rule's own actions names no actor. */}
          {!(isWakeup && type === 'system') && (
            <span className="font-medium text-foreground">{getActorName(type, id)} </span>
          )}
          {isWakeup
            ? formatWakeupActivity(activity, t, wakeupText, getActorName)
            : formatActivity(activity, { t, locale, resolveActorName: getActorName, resolveStatusLabel })}
        </p>
        <div className="flex items-center gap-2 text-caption text-faint-foreground">
          <AppLink
            href={paths.issueDetail(entry.issue_identifier || entry.issue_id)}
            newTabTitle={title}
            className="flex min-w-0 items-center gap-1.5 rounded-xs hover:text-foreground"
          >
            <WorkspaceStatusIcon status={entry.issue_status} className="size-3 flex-none" />
            <span translate="no" className="flex-none font-mono tabular-nums">
              {entry.issue_identifier}
            </span>
            <span className="truncate">{title}</span>
          </AppLink>
          <RelativeTime date={entry.created_at} className="ml-auto flex-none" />
        </div>
      </div>
    </li>
  )
}

/** The activity tab of a project's page. */
export function ProjectActivityPage({ projectId }: { projectId: string }) {
  // Passes neither a limit nor dense, so this page gets the larger rows and the button for loading
  // older entries.
  const { t } = useT('projects')
  return (
    <ObjectPageBody>
      <ObjectPageColumn className="gap-5">
        <div>
          <h2 className="text-title">{t(($) => $.detail.tab_activity)}</h2>
          <p className="text-muted-foreground">{t(($) => $.detail.activity.hint)}</p>
        </div>
        <ProjectActivityFeed projectId={projectId} />
      </ObjectPageColumn>
    </ObjectPageBody>
  )
}

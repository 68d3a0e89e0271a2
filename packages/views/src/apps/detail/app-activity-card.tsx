import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import type { AppCall, AppScope } from '@quorvel/core/api/endpoints/connected-apps.ts'
import { appActivityOptions } from '@quorvel/core/connected-apps/queries.ts'
import { useIssue } from '@quorvel/core/issues/refs/use-issue.ts'
import { issueRouteRef } from '@quorvel/core/issues/refs/issue-ref.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useTimeAgo } from '@quorvel/core/lib/use-time-ago.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useQuery } from '@tanstack/react-query'
import { toolLabel } from '../../issues/timeline/runs/app-calls/tool-label.ts'
import { ObjectSection, ObjectSectionCard, ObjectSectionEmpty } from '../../layout/object-page/object-section.tsx'
import { AppLink } from '../../navigation/app-link.tsx'
import { isFailedCall } from '../accounts/app-account-dialog.tsx'

const MAX_ROWS = 20

interface CallWithOwner extends AppCall {
  scope: AppScope
}

interface AppActivityCardProps {
  slug: string
  name: string
  /** Whether the viewer manages team accounts. Only these people can see calls through the team's account. */
  canManage: boolean
}

/** The latest calls that agents made to the app. */
export function AppActivityCard({ slug, name, canManage }: AppActivityCardProps) {
  const { t } = useT('settings')
  const ws = useWorkspaceId()
  const team = useQuery({ ...appActivityOptions(ws, slug, 'team'), enabled: canManage && ws !== '' })
  const personal = useQuery(appActivityOptions(ws, slug, 'personal'))
  const withOwner = (calls: readonly AppCall[] | undefined, scope: AppScope): CallWithOwner[] =>
    calls?.map((call) => ({ ...call, scope })) ?? []
  const calls = [...withOwner(canManage ? team.data : undefined, 'team'), ...withOwner(personal.data, 'personal')]
    .toSorted((one, other) => Date.parse(other.created_at) - Date.parse(one.created_at))
    .slice(0, MAX_ROWS)
  return (
    <ObjectSection title={t(($) => $.connected_apps.app_page.activity_title)}>
      {personal.isLoadingError || (canManage && team.isLoadingError) ? (
        <p role="alert" className="text-destructive">
          {t(($) => $.connected_apps.detail.activity_failed)}
        </p>
      ) : personal.isPending || (canManage && team.isPending) ? (
        <p className="text-muted-foreground">{t(($) => $.connected_apps.loading)}</p>
      ) : calls.length === 0 ? (
        <ObjectSectionEmpty description={t(($) => $.connected_apps.app_page.activity_empty, { app: name })} />
      ) : (
        <ObjectSectionCard>
          {calls.map((call) => (
            <ActivityRow key={`${call.scope}:${call.id}`} call={call} slug={slug} />
          ))}
        </ObjectSectionCard>
      )}
    </ObjectSection>
  )
}

function ActivityRow({ call, slug }: { call: CallWithOwner; slug: string }) {
  const { t } = useT('settings')
  const { getAgentName } = useActorName()
  const timeAgo = useTimeAgo()
  return (
    <div className="flex min-h-9 items-center gap-3 border-surface-border px-4 py-1.5 text-label font-normal">
      <span className="min-w-0 flex-1 truncate">
        <span className="font-medium">{getAgentName(call.agent_id)}</span>{' '}
        <span className={cn(isFailedCall(call) ? 'text-destructive' : 'text-muted-foreground')}>
          {toolLabel(slug, call.tool_slug)}
        </span>
      </span>
      <span className="flex-none text-caption text-muted-foreground">
        {call.scope === 'team'
          ? t(($) => $.connected_apps.app_page.as_team)
          : t(($) => $.connected_apps.app_page.as_you)}
        {' · '}
        {call.issue_id ? <IssueRef issueId={call.issue_id} /> : t(($) => $.connected_apps.app_page.in_chat)}
        {' · '}
        {timeAgo(call.created_at)}
      </span>
    </div>
  )
}

function IssueRef({ issueId }: { issueId: string }) {
  const ws = useWorkspaceId()
  const paths = useWorkspacePaths()
  const identifier = useIssue(ws, issueId)?.identifier
  return (
    <AppLink
      href={paths.issueDetail(issueRouteRef({ id: issueId, ...(identifier && { identifier }) }))}
      className="rounded-xs font-mono hover:text-foreground hover:underline"
    >
      {identifier ?? '…'}
    </AppLink>
  )
}

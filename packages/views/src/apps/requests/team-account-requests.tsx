import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import type { AppRequest } from '@quorvel/core/api/endpoints/connected-apps.ts'
import { useDismissTeamAppRequests } from '@quorvel/core/connected-apps/mutations.ts'
import { appCatalogOptions } from '@quorvel/core/connected-apps/queries.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { useQuery } from '@tanstack/react-query'
import { Building2, ShieldCheck } from 'lucide-react'
import { useState } from 'react'
import { toast } from 'sonner'
import { AppLink } from '../../navigation/app-link.tsx'
import { ConnectAppDialog } from '../connect/connect-app-dialog.tsx'

interface TeamAccountRequestsProps {
  slug: string
  requests: readonly AppRequest[]
}

/** Shows admins all requests for one team account. Connecting the account resolves all of them. */
export function TeamAccountRequests({ slug, requests }: TeamAccountRequestsProps) {
  const { t } = useT('settings')
  const paths = useWorkspacePaths()
  const { data: catalog } = useQuery(appCatalogOptions(useWorkspaceId()))
  const dismiss = useDismissTeamAppRequests()
  const [isConnecting, setConnecting] = useState(false)
  const entry = catalog?.apps.find((app) => app.slug === slug)
  const name = entry?.name || slug
  const decline = async () => {
    try {
      await dismiss.mutateAsync(slug)
      toast.success(t(($) => $.connected_apps.account_row.toast_declined))
    } catch {
      toast.error(t(($) => $.connected_apps.request.toast_failed))
    }
  }
  return (
    <section
      data-team-account-requests={slug}
      aria-label={t(($) => $.connected_apps.team_requests.title, { app: name })}
      className="rounded-card border border-surface-border bg-surface"
    >
      <header className="flex items-start gap-3 px-4 py-3">
        <ShieldCheck size={20} aria-hidden className="mt-0.5 flex-none text-muted-foreground" />
        <div>
          <h3 className="font-medium">{t(($) => $.connected_apps.team_requests.title, { app: name })}</h3>
          <p className="mt-0.5 flex items-center gap-1.5 text-caption text-muted-foreground">
            <Building2 size={12} aria-hidden />
            {t(($) => $.connected_apps.owner.team)}
          </p>
        </div>
      </header>
      <ul className="border-y border-border divided">
        {requests.map((request) => (
          <RequestRow key={request.id} request={request} />
        ))}
      </ul>
      <p className="px-4 pt-3 text-caption text-pretty text-muted-foreground">
        {t(($) => $.connected_apps.team_requests.resumes)}
      </p>
      <div className="flex flex-wrap items-center justify-end gap-2 px-4 py-3">
        <Button
          size="sm"
          variant="ghost"
          className="mr-auto -ml-[9px]"
          render={<AppLink href={paths.appDetail(slug)} />}
        >
          {t(($) => $.connected_apps.team_requests.open_app)}
        </Button>
        <Button size="sm" variant="outline" loading={dismiss.isPending} onClick={() => void decline()}>
          {t(($) => $.connected_apps.team_requests.decline_all)}
        </Button>
        <Button size="sm" onClick={() => setConnecting(true)}>
          {t(($) => $.connected_apps.request.connect_team)}
        </Button>
      </div>
      <ConnectAppDialog
        open={isConnecting}
        onOpenChange={setConnecting}
        scope="team"
        slug={slug}
        name={name}
        logo={entry?.logo}
      />
    </section>
  )
}

function RequestRow({ request }: { request: AppRequest }) {
  const { t } = useT('settings')
  const { getAgentName, getMemberName } = useActorName()
  const { agent_id, issue_id, chat_session_id, approver_user_id, summary } = request
  const runAgentId = issue_id || chat_session_id ? agent_id : undefined
  return (
    <li className="flex items-center gap-3 px-4 py-2">
      <span className="min-w-0 flex-1 truncate">
        <span className="font-medium">{runAgentId ? getAgentName(runAgentId) : getMemberName(approver_user_id)}</span>
        {summary && (
          <span className="text-muted-foreground">
            {' '}
            {t(($) => $.connected_apps.team_requests.summary, { summary })}
          </span>
        )}
      </span>
      <Badge variant="secondary">
        {runAgentId
          ? t(($) => $.connected_apps.team_requests.run_waiting)
          : t(($) => $.connected_apps.team_requests.asked)}
      </Badge>
    </li>
  )
}

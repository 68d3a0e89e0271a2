import type { AppScope } from '@quorvel/core/api/endpoints/connected-apps.ts'
import { useDisconnectPersonalApp, useDisconnectTeamApp } from '@quorvel/core/connected-apps/mutations.ts'
import { personalAppImpactOptions, teamAppImpactOptions } from '@quorvel/core/connected-apps/queries.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import { useQuery } from '@tanstack/react-query'
import { toast } from 'sonner'
import { Confirm } from '../../modals/confirm.tsx'
import { ComposioToolkitLogo } from '../composio-toolkit-logo.tsx'
import { AccountOwner } from './account-parts.tsx'

interface DisconnectAccountDialogProps {
  scope: AppScope
  connectionId: string
  slug: string
  name: string
  logo?: string | undefined
  onClose: () => void
}

/** Asks for confirmation before an account is disconnected. It lists the agents that use the account. */
export function DisconnectAccountDialog(props: DisconnectAccountDialogProps) {
  const { scope, connectionId, slug, name, logo, onClose } = props
  const { t } = useT('settings')
  const disconnectTeam = useDisconnectTeamApp()
  const disconnectPersonal = useDisconnectPersonalApp()
  const disconnect = scope === 'team' ? disconnectTeam : disconnectPersonal
  return (
    <Confirm
      open
      onOpenChange={onClose}
      title={
        <span className="flex items-center gap-3">
          <ComposioToolkitLogo slug={slug} name={name} fallbackLogo={logo} />
          <span className="min-w-0">
            {t(($) => $.connected_apps.disconnect_dialog.title, { app: name })}
            <AccountOwner scope={scope} />
          </span>
        </span>
      }
      description={
        scope === 'team'
          ? t(($) => $.connected_apps.disconnect_dialog.team_body, { app: name })
          : t(($) => $.connected_apps.disconnect_dialog.personal_body, { app: name })
      }
      cancelLabel={t(($) => $.connected_apps.disconnect_dialog.cancel)}
      confirmLabel={t(($) => $.connected_apps.disconnect_dialog.confirm)}
      destructive
      failure={t(($) => $.connected_apps.toast_failed)}
      onConfirm={async () => {
        await disconnect.mutateAsync(connectionId)
        toast.success(t(($) => $.connected_apps.toast_disconnected))
      }}
    >
      <Impact {...props} />
    </Confirm>
  )
}

function Impact({ scope, connectionId, slug }: DisconnectAccountDialogProps) {
  const { t } = useT('settings')
  const ws = useWorkspaceId()
  const isTeam = scope === 'team'
  // Always fetches the runs and never shows cached ones, because no event updates them when runs start or end.
  const fresh = { refetchOnMount: 'always', gcTime: 0 } as const
  const ofTeam = useQuery({ ...teamAppImpactOptions(ws, slug), ...fresh, enabled: isTeam && ws !== '' })
  const ofPerson = useQuery({ ...personalAppImpactOptions(ws, connectionId), ...fresh, enabled: !isTeam && ws !== '' })
  const { data, isError } = isTeam ? ofTeam : ofPerson
  if (isError)
    return <p className="text-muted-foreground">{t(($) => $.connected_apps.disconnect_dialog.impact_failed)}</p>
  if (!data) return <Spinner className="mx-auto" />
  if (data.agents.length === 0)
    return <p className="text-muted-foreground">{t(($) => $.connected_apps.disconnect_dialog.no_agents)}</p>
  return (
    <>
      <ul
        aria-label={t(($) => $.connected_apps.disconnect_dialog.agents)}
        className="max-h-48 overflow-y-auto rounded-card border border-surface-border divided"
      >
        {data.agents.map(({ id, name, running }) => (
          <li key={id} className="flex min-h-9 items-center justify-between gap-3 px-3 py-1.5 text-label font-normal">
            <span className="truncate">{name}</span>
            {running && (
              <span className="flex-none text-caption text-warning">
                {t(($) => $.connected_apps.disconnect_dialog.running)}
              </span>
            )}
          </li>
        ))}
      </ul>
      {isTeam && data.active_tasks > 0 && (
        <p className="text-warning">
          {t(($) => $.connected_apps.disconnect_dialog.active_runs, { count: data.active_tasks })}
        </p>
      )}
    </>
  )
}

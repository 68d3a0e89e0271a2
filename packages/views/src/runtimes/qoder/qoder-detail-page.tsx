import { agentListOptions } from '@quorvel/core/agents/agent-list.ts'
import { isAdminRole } from '@quorvel/core/agents/permissions.ts'
import { useWorkspacePresenceMap } from '@quorvel/core/agents/use-agent-presence.ts'
import type { QoderConnection } from '@quorvel/core/api/endpoints/qoder.ts'
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { QODER_PROVIDER } from '@quorvel/core/runtimes/machine-locator.ts'
import { regionOf } from '@quorvel/core/runtimes/qoder-connection.ts'
import { qoderIsOnline, qoderOptions } from '@quorvel/core/runtimes/qoder-queries.ts'
import { isRuntimeUsableForUser } from '@quorvel/core/runtimes/runtime-access.ts'
import { runtimeListOptions } from '@quorvel/core/runtimes/runtime-list.ts'
import { useCurrentMember } from '@quorvel/core/workspace/members.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { useQuery } from '@tanstack/react-query'
import { CircleAlert, Plus } from 'lucide-react'
import { toast } from 'sonner'
import { createPathWithParams } from '../../agents/create/create-path.ts'
import { CollectionPageState } from '../../layout/collection-list/collection-page-state.tsx'
import { ObjectIdentity } from '../../layout/object-page/object-identity.tsx'
import { ObjectPage, ObjectPageColumn, type ObjectPageProps } from '../../layout/object-page/object-page.tsx'
import { ObjectSection } from '../../layout/object-page/object-section.tsx'
import { AppLink } from '../../navigation/app-link.tsx'
import { useNavigationActions } from '../../navigation/navigation-context.tsx'
import { ProviderLogo } from '../components/provider-logo.tsx'
import { ProviderMark } from '../components/provider-mark.tsx'
import { ServingAgentList } from '../detail/serving-agent-list.tsx'
import { RuntimeBodySkeleton, useRuntimesSegment } from '../machine/page-states.tsx'
import { UsageSection } from '../usage/usage-section.tsx'
import { QoderConfiguration } from './qoder-configuration.tsx'
import { QoderConnectionCard } from './qoder-connection-card.tsx'
import { QoderLimitsCard } from './qoder-limits-card.tsx'
import { ManageCard } from './qoder-manage-card.tsx'
import { QoderRepositoriesCard } from './qoder-repositories-card.tsx'
import { QoderSection, QoderStatusBadge } from './qoder-section.tsx'

/** Returns the service's runtimes in this workspace, and the agents that use them. */
function useQoderRuntimes() {
  const ws = useWorkspaceId()
  const { data: runtimes, isPending } = useQuery(runtimeListOptions(ws))
  const { data: agents } = useQuery(agentListOptions(ws))
  const own = (runtimes ?? []).filter(({ provider }) => provider === QODER_PROVIDER)
  const ids = new Set(own.map(({ id }) => id))
  return {
    isPending,
    runtime: own.find(({ status }) => status === 'online') ?? own[0],
    agents: (agents ?? []).filter(({ runtime_id, archived_at }) => !archived_at && ids.has(runtime_id ?? '')),
  }
}

/** The page of the workspace's connection to the hosted agent service. */
export function QoderDetailPage() {
  const { t } = useT('runtimes')
  const ws = useWorkspaceId()
  const paths = useWorkspacePaths()
  const { push } = useNavigationActions()
  const failureText = useFailureText()
  const { data: connection, error } = useQuery(qoderOptions(ws))
  const { isPending, runtime, agents } = useQoderRuntimes()

  if ((!connection && !error) || isPending)
    return (
      <Frame>
        <RuntimeBodySkeleton />
      </Frame>
    )
  // Check the data, not the error: after a failed refetch, the page keeps showing the last connection.
  if (!connection?.available)
    return (
      <Frame>
        <div className="grid min-h-full place-items-center">
          <CollectionPageState
            icon={CircleAlert}
            tone="destructive"
            title={connection ? t(($) => $.qoder.unavailable) : failureText(error)}
            actions={
              <Button variant="outline" size="sm" render={<AppLink href={paths.runtimes()} />}>
                {t(($) => $.detail.all_runtimes)}
              </Button>
            }
          />
        </div>
      </Frame>
    )
  const isReady = qoderIsOnline(connection) && runtime?.status === 'online'
  return (
    <Frame
      actions={
        isReady && (
          <Button size="sm" onClick={() => push(createPathWithParams(paths.newAgentManual(), { runtime: runtime.id }))}>
            <Plus />
            {t(($) => $.qoder.create_agent)}
          </Button>
        )
      }
    >
      <QoderBody wsId={ws} connection={connection} runtime={runtime} agents={agents} />
    </Frame>
  )
}

function Frame({ actions, children }: Pick<ObjectPageProps, 'actions' | 'children'>) {
  const { t } = useT('runtimes')
  return (
    <ObjectPage
      type="runtime"
      segments={[useRuntimesSegment()]}
      leaf={
        <span className="flex min-w-0 items-center gap-1.5">
          <ProviderLogo provider={QODER_PROVIDER} className="size-4 flex-none" />
          <span className="truncate">{t(($) => $.qoder.cloud_title)}</span>
        </span>
      }
      actions={actions}
    >
      {children}
    </ObjectPage>
  )
}

interface QoderBodyProps extends Pick<ReturnType<typeof useQoderRuntimes>, 'runtime' | 'agents'> {
  wsId: string
  connection: QoderConnection
}

function QoderBody({ wsId, connection, runtime, agents }: QoderBodyProps) {
  const { t } = useT('runtimes')
  const paths = useWorkspacePaths()
  const { replace } = useNavigationActions()
  const { userId, role } = useCurrentMember(wsId)
  const { byAgent } = useWorkspacePresenceMap(wsId)
  const isAdmin = isAdminRole(role)
  const { configured, enabled, status, lastError } = connection
  const card = { wsId, connection, canManage: isAdmin }
  return (
    <ObjectPageColumn>
      <div className="flex flex-col gap-3">
        <ObjectIdentity
          media={<ProviderMark provider={QODER_PROVIDER} />}
          title={t(($) => $.qoder.cloud_title)}
          trailing={<QoderStatusBadge connection={connection} />}
          description={configured && <QoderSummary connection={connection} agentCount={agents.length} />}
        />
        {enabled && status === 'error' && lastError && (
          <p role="alert" className="wrap-anywhere text-destructive">
            {lastError}
          </p>
        )}
      </div>
      {configured ? (
        <>
          <QoderConnectionCard {...card} />
          <QoderRepositoriesCard {...card} />
        </>
      ) : (
        <QoderSection title={t(($) => $.qoder.page.configuration)}>
          {isAdmin ? (
            <QoderConfiguration />
          ) : (
            <div className="py-6 text-center">
              <h3 className="text-title-sm">{t(($) => $.qoder.page.not_connected_title)}</h3>
              <p className="text-muted-foreground">{t(($) => $.qoder.page.not_connected_hint)}</p>
            </div>
          )}
        </QoderSection>
      )}
      <ObjectSection title={t(($) => $.page.columns.agents)} count={agents.length}>
        <ServingAgentList agents={agents} presenceMap={byAgent} agentHref={paths.agentDetail} />
      </ObjectSection>
      {configured && <QoderLimitsCard {...card} />}
      {runtime && isRuntimeUsableForUser(runtime, userId) && (
        <ObjectSection title={t(($) => $.detail.usage_title)}>
          <UsageSection key={runtime.id} runtime={runtime} />
        </ObjectSection>
      )}
      {isAdmin && configured && (
        <ManageCard
          wsId={wsId}
          connection={connection}
          agents={agents}
          onDisconnected={() => {
            replace(paths.runtimes())
            toast.success(t(($) => $.qoder.disconnect_confirm.done))
          }}
        />
      )}
    </ObjectPageColumn>
  )
}

function QoderSummary({ connection, agentCount }: { connection: QoderConnection; agentCount: number }) {
  const { t } = useT('runtimes')
  const { baseUrl, activeRuns, maxConcurrency, queuedRuns } = connection
  const dot = <span aria-hidden> · </span>
  return (
    <>
      {t(($) => $.qoder[`region_${regionOf(baseUrl)}`])}
      {dot}
      {t(($) => $.qoder.agent_count, { count: agentCount })}
      {dot}
      <span className="tabular-nums">
        {qoderIsOnline(connection)
          ? t(($) => $.qoder.usage, { active: activeRuns, limit: maxConcurrency, queued: queuedRuns })
          : t(($) => $.qoder.page.workload_idle)}
      </span>
    </>
  )
}

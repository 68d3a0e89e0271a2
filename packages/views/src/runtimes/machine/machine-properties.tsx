import { useT } from '@quorvel/core/lib/use-t.ts'
import { shortDaemonId, type RuntimeMachine } from '@quorvel/core/runtimes/runtime-machines.ts'
import type { Member } from '@quorvel/core/types/workspace.ts'
import { ObjectPanelSection, ObjectProperty } from '../../layout/object-page/object-panel.tsx'
import { HealthLine } from '../components/health-line.tsx'
import { OwnerValue } from '../components/owner-value.tsx'
import { ProviderIconStack } from '../components/provider-icon-stack.tsx'

const none = <span className="text-muted-foreground">—</span>

/** The properties panel of a machine. */
export function MachineProperties({ machine, members }: { machine: RuntimeMachine; members: readonly Member[] }) {
  const { t } = useT('runtimes')
  const { t: ofLayout } = useT('layout')
  const { health, lastSeenAt, runtimes, deviceSummary, providerNames, runningCount, queuedCount, daemonId } = machine
  return (
    <ObjectPanelSection title={ofLayout(($) => $.object_page.properties)}>
      <ObjectProperty label={t(($) => $.page.columns.status)}>
        <HealthLine health={health} lastSeenAt={lastSeenAt} />
      </ObjectProperty>
      <ObjectProperty label={t(($) => $.detail.fact_owner)}>
        <OwnerValue member={members.find(({ user_id }) => user_id === runtimes[0]?.owner_id)} />
      </ObjectProperty>
      <ObjectProperty label={t(($) => $.detail.fact_device)}>{deviceSummary ?? none}</ObjectProperty>
      <ObjectProperty label={t(($) => $.page.columns.harness)}>
        {providerNames.length > 0 ? <ProviderIconStack providers={providerNames} /> : none}
      </ObjectProperty>
      <ObjectProperty label={t(($) => $.page.columns.workload)}>
        {runningCount + queuedCount > 0 ? (
          <span className="tabular-nums">
            {t(($) => $.machine.metrics.workload_hint, { running: runningCount, queued: queuedCount })}
          </span>
        ) : (
          <span className="text-muted-foreground">{t(($) => $.machine.metrics.workload_idle)}</span>
        )}
      </ObjectProperty>
      {daemonId && (
        <ObjectProperty label={t(($) => $.detail.fact_daemon_id)}>
          <span className="truncate font-mono">{shortDaemonId(daemonId)}</span>
        </ObjectProperty>
      )}
    </ObjectPanelSection>
  )
}

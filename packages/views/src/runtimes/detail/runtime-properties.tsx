/*
 * Renders three panel sections for one runtime: its facts, who may use it, and its limit of
 * concurrent runs. The facts come from the runtime record, the health value and the owner record
 * that the caller passes in, and the component holds no state of its own. Facts that may be
 * missing either show a substitute or drop their whole row. The two edit flags work independently,
 * each governing one of the lower sections.
 */
import { capitalized } from '@quorvel/core/lib/capitalized.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { parseDeviceInfo } from '@quorvel/core/runtimes/device-info.ts'
import type { RuntimeHealth } from '@quorvel/core/runtimes/runtime-health.ts'
import { shortDaemonId } from '@quorvel/core/runtimes/runtime-machines.ts'
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'
import type { Member } from '@quorvel/core/types/workspace.ts'
import { TruncatedTooltip } from '@quorvel/ui/components/truncated-tooltip.tsx'
import { ObjectPanelSection, ObjectProperty } from '../../layout/object-page/object-panel.tsx'
import { RuntimeAccessEditor, RuntimeAccessReadout } from '../access/runtime-access-editor.tsx'
import { RuntimeConcurrencyField } from '../access/runtime-concurrency-field.tsx'
import { HealthLine } from '../components/health-line.tsx'
import { OwnerValue } from '../components/owner-value.tsx'

interface RuntimePropertiesProps {
  runtime: AgentRuntime
  health: RuntimeHealth
  ownerMember: Member | undefined
  /**
   * Picks between the access editor and its read-only counterpart. The concurrency field doesn't
   * depend on it and follows `canEditRuntime` instead.
   */
  canEditVisibility: boolean
  canEditRuntime: boolean
}

/** The properties panel of a runtime, including who may use it and its limit of concurrent runs. */
export function RuntimeProperties({
  runtime,
  health,
  ownerMember,
  canEditVisibility,
  canEditRuntime,
}: RuntimePropertiesProps) {
  const { t } = useT('runtimes')
  const { t: ofLayout } = useT('layout')
  const { provider, runtime_mode, metadata, daemon_id } = runtime
  // Either part may be absent. Without a host the device row stays and shows a dash, and without a
  // description the runtime row falls back to the capitalized provider name.
  const { host, description } = parseDeviceInfo(runtime.device_info)
  // For any mode other than local this stays undefined, which removes the CLI row. The row also
  // requires a non-empty string, because a metadata entry isn't relied on to be text.
  const cliVersion = runtime_mode === 'local' ? metadata?.['cli_version'] : undefined
  return (
    <>
      <ObjectPanelSection title={ofLayout(($) => $.object_page.properties)}>
        <ObjectProperty label={t(($) => $.page.columns.status)}>
          <HealthLine health={health} lastSeenAt={runtime.last_seen_at} neverSeen={t(($) => $.detail.never_seen)} />
        </ObjectProperty>
        <ObjectProperty label={t(($) => $.detail.fact_owner)}>
          <OwnerValue member={ownerMember} />
        </ObjectProperty>
        <ObjectProperty label={t(($) => $.detail.fact_device)}>
          {host ? (
            <TruncatedTooltip content={host} focusable>
              <span className="truncate font-mono">{host}</span>
            </TruncatedTooltip>
          ) : (
            <span className="text-muted-foreground">—</span>
          )}
        </ObjectProperty>
        <ObjectProperty label={t(($) => $.detail.fact_runtime)}>{description ?? capitalized(provider)}</ObjectProperty>
        {typeof cliVersion === 'string' && cliVersion && (
          <ObjectProperty label={t(($) => $.detail.fact_daemon_cli)}>
            <span className="font-mono">{cliVersion}</span>
          </ObjectProperty>
        )}
        {daemon_id && (
          <ObjectProperty label={t(($) => $.detail.fact_daemon_id)}>
            <span className="truncate font-mono">{shortDaemonId(daemon_id)}</span>
          </ObjectProperty>
        )}
      </ObjectPanelSection>
      <ObjectPanelSection title={t(($) => $.detail.diagnostics_visibility)}>
        {canEditVisibility ? <RuntimeAccessEditor runtime={runtime} /> : <RuntimeAccessReadout runtime={runtime} />}
      </ObjectPanelSection>
      <ObjectPanelSection title={t(($) => $.detail.concurrency_title)}>
        <RuntimeConcurrencyField runtime={runtime} canEdit={canEditRuntime} />
      </ObjectPanelSection>
    </>
  )
}

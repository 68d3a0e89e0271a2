import { effectiveAccessScope } from '@quorvel/core/agents/access-scope.ts'
import { summarizeActivityWindow } from '@quorvel/core/agents/activity.ts'
import { qoderAgentId } from '@quorvel/core/agents/builder/qoder-config.ts'
import type { AgentPresenceDetail } from '@quorvel/core/agents/presence.ts'
import { useWorkspaceActivityMap } from '@quorvel/core/agents/use-workspace-activity.ts'
import { COMPOSIO_MCP_APPS_FLAG, useFeatureEnabled } from '@quorvel/core/config/feature-flags.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { providerDisplayName } from '@quorvel/core/runtimes/provider-names.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'
import type { Member } from '@quorvel/core/types/workspace.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { ChevronRight, Settings } from 'lucide-react'
import type { ReactNode } from 'react'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { ObjectPanelSection, ObjectProperty } from '../../layout/object-page/object-panel.tsx'
import { ProviderLogo } from '../../runtimes/components/provider-logo.tsx'
import { ACCESS_ICONS } from '../access-icons.ts'
import { AgentAppsProperty } from '../apps/agent-apps-property.tsx'
import { AgentPresenceIndicator } from '../components/agent-presence-indicator.tsx'
import { accessLabel } from '../list/agent-cells.tsx'
import { CHIP_CLASS, CHIP_INSET_CLASS } from '../settings/choosers/chip-class.ts'
import { ModelPicker } from '../settings/choosers/model-picker.tsx'
import { RuntimePicker } from '../settings/choosers/runtime-picker.tsx'
import { ThinkingPropRow } from '../settings/choosers/thinking-prop-row.tsx'
import { useExecutionControls } from '../settings/general/use-execution-controls.ts'
import type { UpdateAgent } from '../use-agent-actions.ts'
import { AgentPerformanceSummary, SuccessRate } from './agent-performance-summary.tsx'

export interface AgentPropertiesPanelProps {
  agent: Agent
  runtime: AgentRuntime | undefined
  /** All runtimes in the workspace. */
  runtimes: readonly AgentRuntime[]
  presence: AgentPresenceDetail | undefined
  owner: Member | undefined
  members: readonly Member[]
  currentUserId: string | null
  canEdit: boolean
  onUpdate: UpdateAgent
  onEditAccess: () => void
  onOpenSettings: () => void
}

/** The panel next to an agent's page. It shows the agent's main settings, which can be changed there. */
export function AgentPropertiesPanel({
  agent,
  runtime,
  runtimes,
  presence,
  owner,
  members,
  currentUserId,
  canEdit,
  onUpdate,
  onEditAccess,
  onOpenSettings,
}: AgentPropertiesPanelProps) {
  const { t } = useT('agents')
  const { t: ofLayout } = useT('layout')
  const { t: ofRuntimes } = useT('runtimes')
  const update = (changes: Partial<Agent>) => onUpdate(agent.id, changes)
  const controls = useExecutionControls({ agent, runtime, runtimes, currentUserId, update })
  const { qoderRuntime, canDiscoverRuntimeModels: canDiscoverModels } = controls
  const hasApps = useFeatureEnabled(COMPOSIO_MCP_APPS_FLAG, false) && !qoderRuntime
  const model = agent.model ?? ''
  return (
    <>
      <ObjectPanelSection title={ofLayout(($) => $.object_page.properties)}>
        <ObjectProperty label={t(($) => $.panel.status)}>
          <ReadValue>
            <AgentPresenceIndicator detail={presence} hideCounts />
          </ReadValue>
        </ObjectProperty>
        <ObjectProperty label={t(($) => $.inspector.prop_owner)}>
          <ReadValue>
            {owner ? (
              <>
                <ActorAvatar actorType="member" actorId={owner.user_id} size="xs" />
                <span className="truncate">{owner.name}</span>
              </>
            ) : (
              '—'
            )}
          </ReadValue>
        </ObjectProperty>
        <ObjectProperty label={t(($) => $.inspector.prop_runtime)}>
          <RuntimePicker
            value={agent.runtime_id}
            runtimes={controls.runtimeOptions}
            members={members}
            currentUserId={currentUserId}
            canEdit={canEdit && !qoderRuntime}
            onChange={controls.changeRuntime}
          />
        </ObjectProperty>
        <ObjectProperty label={t(($) => $.inspector.prop_program)}>
          <ReadValue>
            {runtime ? (
              <>
                <ProviderLogo provider={runtime.provider} className="size-3.5 flex-none" />
                <span className="truncate">{providerDisplayName(runtime.provider)}</span>
              </>
            ) : (
              '—'
            )}
          </ReadValue>
        </ObjectProperty>
        {qoderRuntime ? (
          <ObjectProperty label={ofRuntimes(($) => $.qoder.agent)}>
            <ReadValue>
              <span className="truncate font-mono">{qoderAgentId(agent.runtime_config) || '—'}</span>
            </ReadValue>
          </ObjectProperty>
        ) : (
          <>
            <ObjectProperty label={t(($) => $.inspector.prop_model)}>
              <ModelPicker
                runtimeId={agent.runtime_id}
                runtimeOnline={canDiscoverModels}
                value={model}
                canEdit={canEdit}
                onChange={controls.changeModel}
              />
            </ObjectProperty>
            <ThinkingPropRow
              runtimeId={agent.runtime_id}
              canDiscoverModels={canDiscoverModels}
              provider={runtime?.provider ?? ''}
              model={model}
              value={agent.thinking_level ?? ''}
              canEdit={canEdit}
              onChange={(thinking_level) => update({ thinking_level })}
            />
          </>
        )}
        <ObjectProperty label={t(($) => $.columns.access)}>
          <AccessChip agent={agent} onClick={onEditAccess} />
        </ObjectProperty>
        {hasApps && <AgentAppsProperty agent={agent} />}
        <ObjectProperty label={t(($) => $.panel.runs_7d)}>
          <ReadValue>
            <WeekRuns agentId={agent.id} />
          </ReadValue>
        </ObjectProperty>
        <ObjectProperty label={t(($) => $.inspector.prop_created)}>
          <ReadValue>
            <CreatedDate time={agent.created_at} />
          </ReadValue>
        </ObjectProperty>
      </ObjectPanelSection>
      <div className="mx-3 mt-2 border-t border-border pt-2">
        <Button variant="ghost" size="sm" className="w-full justify-start px-2" onClick={onOpenSettings}>
          <Settings />
          {t(($) => $.panel.all_settings)}
          <ChevronRight className="ml-auto text-muted-foreground" />
        </Button>
      </div>
      <div className="mt-2">
        <ObjectPanelSection title={t(($) => $.tab_body.activity.section_last_30d)} defaultOpen={false}>
          <AgentPerformanceSummary agent={agent} />
        </ObjectPanelSection>
      </div>
    </>
  )
}

/** A read-only value. It has the same padding as a picker, so that all values are aligned. */
const ReadValue = ({ children }: { children: ReactNode }) => (
  <span className={`${CHIP_INSET_CLASS} inline-flex min-w-0 items-center gap-1.5`}>{children}</span>
)

function AccessChip({ agent, onClick }: { agent: Agent; onClick: () => void }) {
  const { t } = useT('agents')
  const scope = effectiveAccessScope(agent.permission_mode, agent.invocation_targets)
  const Icon = ACCESS_ICONS[scope]
  const label = accessLabel(scope, t)
  return (
    <button
      type="button"
      aria-label={t(($) => $.panel.edit_access_aria, { value: label })}
      className={CHIP_CLASS}
      onClick={onClick}
    >
      <Icon size={14} aria-hidden className="flex-none text-muted-foreground" />
      <span className="truncate">{label}</span>
    </button>
  )
}

function WeekRuns({ agentId }: { agentId: string }) {
  const { byAgent } = useWorkspaceActivityMap(useWorkspaceId())
  const { totalRuns, successRate } = summarizeActivityWindow(byAgent.get(agentId), 7)
  return (
    <span className="flex min-w-0 flex-wrap items-center gap-x-1.5">
      <span className="tabular-nums">{totalRuns}</span>
      {totalRuns > 0 && (
        <>
          <span aria-hidden className="text-faint-foreground">
            ·
          </span>
          <SuccessRate rate={successRate} labelled />
        </>
      )}
    </span>
  )
}

function CreatedDate({ time }: { time: string | undefined }) {
  const locale = useLocale()
  const date = Date.parse(time ?? '')
  if (Number.isNaN(date)) return '—'
  return new Intl.DateTimeFormat(locale, { year: 'numeric', month: 'short', day: 'numeric' }).format(date)
}

import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import type { Member } from '@quorvel/core/types/workspace.ts'
import { Switch } from '@quorvel/ui/components/switch.tsx'
import { SettingsCard } from '../../../settings/blocks/settings-card.tsx'
import { SettingsRow } from '../../../settings/blocks/settings-row.tsx'
import { SettingsSection } from '../../../settings/blocks/settings-section.tsx'
import { handOn } from '../choosers/setting-picker.tsx'
import type { UpdateAgent } from '../../use-agent-actions.ts'
import { AccessPicker } from './access-picker.tsx'

interface AgentAccessSettingsProps {
  agent: Agent
  members: readonly Member[]
  currentUserId: string | null
  canEdit: boolean
  onDirtyChange: (dirty: boolean) => void
  onUpdate: UpdateAgent
}

/**
 * The access settings of an agent. Only its owner can change who may use it. Admins can still restrict what its
 * transcripts show.
 */
export function AgentAccessSettings({
  agent,
  members,
  currentUserId,
  canEdit,
  onDirtyChange,
  onUpdate,
}: AgentAccessSettingsProps) {
  const { t } = useT('agents')
  const restrictLabel = t(($) => $.access.restrict_tool_details_label)
  return (
    <>
      <SettingsSection title={t(($) => $.access.section_title)}>
        <SettingsCard>
          <AccessPicker
            permissionMode={agent.permission_mode}
            invocationTargets={agent.invocation_targets}
            members={members}
            ownerId={agent.owner_id}
            canEdit={currentUserId !== null && agent.owner_id === currentUserId}
            hasComposioAllowlist={Boolean(agent.composio_toolkit_allowlist?.length)}
            onDirtyChange={onDirtyChange}
            onChange={(change) => onUpdate(agent.id, change)}
          />
        </SettingsCard>
      </SettingsSection>
      <SettingsSection title={t(($) => $.access.run_logs_title)}>
        <SettingsCard>
          <SettingsRow label={restrictLabel} description={t(($) => $.access.restrict_tool_details_desc)}>
            <Switch
              aria-label={restrictLabel}
              checked={agent.tool_details_visibility === 'restricted'}
              disabled={!canEdit}
              onCheckedChange={(isRestricted) =>
                void handOn(
                  (tool_details_visibility) => onUpdate(agent.id, { tool_details_visibility }),
                  isRestricted ? ('restricted' as const) : ('everyone' as const),
                )
              }
            />
          </SettingsRow>
        </SettingsCard>
      </SettingsSection>
    </>
  )
}

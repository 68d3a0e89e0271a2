/*
 * Shows the settings for where and how an agent runs: its runtime, model, thinking level, speed
 * and number of simultaneous runs. The values are read from `agent`, with no drafts kept here, and
 * each control sends its change through `update`. `useExecutionControls` supplies the runtimes to
 * choose from and the changes that touch several fields at once, such as a new runtime, which also
 * resets the model, thinking level and service tier.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { MAX_CONCURRENT_TASKS } from '@quorvel/core/runtimes/runtime-access.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import { ConcurrencyField } from '../../../runtimes/components/concurrency-field.tsx'
import { SettingsCard } from '../../../settings/blocks/settings-card.tsx'
import { SettingsRow } from '../../../settings/blocks/settings-row.tsx'
import { SettingsSection } from '../../../settings/blocks/settings-section.tsx'
import { ModelPicker } from '../choosers/model-picker.tsx'
import { ServiceTierSettingField, ThinkingSettingField } from '../choosers/model-setting-fields.tsx'
import { RuntimePicker } from '../choosers/runtime-picker.tsx'
import type { AgentDetailInspectorProps } from './agent-detail-inspector.tsx'
import { useExecutionControls } from './use-execution-controls.ts'

/** The settings for an agent's runtime and model. Each change is saved immediately. */
export function ExecutionSection({
  agent,
  runtime,
  runtimes,
  members,
  currentUserId,
  canEdit,
  onUpdate,
}: AgentDetailInspectorProps) {
  const { t } = useT('agents')
  // Returns the promise of `onUpdate`, so a refused change reaches the control that made it.
  const update = (changes: Partial<Agent>) => onUpdate(agent.id, changes)
  const controls = useExecutionControls({ agent, runtime, runtimes, currentUserId, update })
  // `runtimeOnline` is stricter than its name: the runtime must also be usable by the current user
  // and must not belong to the Qoder provider.
  const { qoderRuntime, canDiscoverRuntimeModels: runtimeOnline } = controls
  // Shared by the thinking and speed fields, so that both look at the same model. An empty `model`
  // stands for the default one, an empty `provider` for an unknown runtime.
  const ofModel = {
    runtimeId: agent.runtime_id,
    runtimeOnline,
    provider: runtime?.provider ?? '',
    model: agent.model ?? '',
    canEdit,
  }
  // For a Qoder runtime, the runtime picker stays visible but locked, and the model, thinking and
  // speed rows are left out. The limit on runs can still be edited. It counts as 1 if the agent
  // has none, and an empty result from the field is saved as 1 too.
  return (
    <SettingsSection
      title={t(($) => $.inspector.section_execution)}
      description={qoderRuntime && t(($) => $.inspector.qoder_execution_note)}
    >
      <SettingsCard>
        <SettingsRow label={t(($) => $.inspector.prop_runtime)} size="select-wide">
          <RuntimePicker
            variant="field"
            showLabel={false}
            value={agent.runtime_id}
            runtimes={controls.runtimeOptions}
            members={members}
            currentUserId={currentUserId}
            canEdit={canEdit && !qoderRuntime}
            onChange={controls.changeRuntime}
          />
        </SettingsRow>
        {!qoderRuntime && (
          <>
            <SettingsRow label={t(($) => $.inspector.prop_model)} size="select-wide">
              <ModelPicker
                variant="field"
                showLabel={false}
                runtimeId={agent.runtime_id}
                runtimeOnline={runtimeOnline}
                value={agent.model ?? ''}
                canEdit={canEdit}
                onChange={controls.changeModel}
              />
            </SettingsRow>
            <ThinkingSettingField
              {...ofModel}
              label={t(($) => $.inspector.prop_thinking)}
              value={agent.thinking_level ?? ''}
              onChange={(thinking_level) => update({ thinking_level })}
            />
            <ServiceTierSettingField
              {...ofModel}
              label={t(($) => $.inspector.prop_speed)}
              value={agent.service_tier ?? ''}
              onChange={(service_tier) => update({ service_tier })}
            />
          </>
        )}
        <SettingsRow label={t(($) => $.inspector.prop_concurrency)} size="select-wide">
          <ConcurrencyField
            label={t(($) => $.inspector.prop_concurrency)}
            hint={t(($) => $.pickers.concurrency_range, { min: 1, max: MAX_CONCURRENT_TASKS })}
            value={agent.max_concurrent_tasks ?? 1}
            disabled={!canEdit}
            onSave={(limit) => update({ max_concurrent_tasks: limit ?? 1 })}
          />
        </SettingsRow>
      </SettingsCard>
    </SettingsSection>
  )
}

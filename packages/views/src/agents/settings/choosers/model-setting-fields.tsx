import { findModelCapabilityEntry, offersExplicitStandardTier } from '@quorvel/core/agents/model-capabilities.ts'
import { runtimeModelsOptions } from '@quorvel/core/runtimes/runtime-models.ts'
import { useQuery } from '@tanstack/react-query'
import { SettingsRow } from '../../../settings/blocks/settings-row.tsx'
import { ServiceTierPicker } from './service-tier-picker.tsx'
import { ThinkingPicker } from './thinking-picker.tsx'
import { useThinkingChoice } from './use-thinking-choice.ts'

export interface ModelSettingFieldProps {
  label: string
  runtimeId: string | null | undefined
  /** Also false if the viewer may not use the runtime. */
  runtimeOnline: boolean
  /** The runtime's provider. Empty if it is unknown. */
  provider: string
  /** The model's id. Empty for the default model. */
  model: string
  value: string
  canEdit: boolean
  /** Saves the selected value. It may return a promise. The caller must show errors. */
  onChange: (value: string) => unknown
}

/** The field for the thinking level in a settings form. It is hidden if the model has no levels. */
export function ThinkingSettingField({
  label,
  runtimeOnline,
  value,
  canEdit,
  onChange,
  ...model
}: ModelSettingFieldProps) {
  const { isShown, levels, allowClear } = useThinkingChoice({ ...model, canDiscoverModels: runtimeOnline }, value)
  if (!isShown) return null
  return (
    <SettingsRow label={label} size="select-wide">
      <ThinkingPicker variant="field" showLabel={false} {...{ value, levels, canEdit, allowClear, onChange }} />
    </SettingsRow>
  )
}

const noModels: never[] = []

/** The field for the service tier in a settings form. It is hidden if the model has no tiers. */
export function ServiceTierSettingField({
  label,
  runtimeId,
  runtimeOnline,
  provider,
  model,
  value,
  canEdit,
  onChange,
}: ModelSettingFieldProps) {
  const { data } = useQuery(runtimeModelsOptions(runtimeOnline ? runtimeId : null))
  const models = data?.models ?? noModels
  const tiers = findModelCapabilityEntry(models, model, provider)?.service_tiers ?? noModels
  // Whether "Standard" can be selected depends on the installed agent program, not on the model.
  const supportsExplicitStandard = offersExplicitStandardTier(models)
  if (tiers.length === 0 && !supportsExplicitStandard && !value) return null
  return (
    <SettingsRow label={label} size="select-wide">
      <ServiceTierPicker {...{ value, tiers, supportsExplicitStandard, canEdit, onChange }} />
    </SettingsRow>
  )
}

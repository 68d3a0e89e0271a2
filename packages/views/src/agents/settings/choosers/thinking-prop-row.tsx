import { pickModelEntry, thinkingLevelRequiredForProvider } from '@quorvel/core/agents/model-capabilities.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { runtimeModelsOptions } from '@quorvel/core/runtimes/runtime-models.ts'
import { useQuery } from '@tanstack/react-query'
import { ObjectProperty } from '../../../layout/object-page/object-panel.tsx'
import { ThinkingPicker } from './thinking-picker.tsx'

export interface ThinkingPropRowProps {
  runtimeId: string | null | undefined
  /** False if the runtime is offline or not usable by the viewer. */
  canDiscoverModels: boolean
  provider: string
  /** Empty for the default model. */
  model: string
  value: string
  canEdit: boolean
  onChange: (value: string) => unknown
}

/** Renders nothing if the model has no thinking levels and none is stored. */
export function ThinkingPropRow({
  runtimeId,
  canDiscoverModels,
  provider,
  model,
  value,
  canEdit,
  onChange,
}: ThinkingPropRowProps) {
  const { t } = useT('agents')
  const { data } = useQuery(runtimeModelsOptions(canDiscoverModels ? runtimeId : null))
  const levels = pickModelEntry(data?.models ?? [], model, provider)?.thinking?.supported_levels ?? []
  if (levels.length === 0 && !value) return null
  return (
    <ObjectProperty label={t(($) => $.inspector.prop_thinking)}>
      <ThinkingPicker
        value={value}
        levels={levels}
        canEdit={canEdit}
        allowClear={levels.length === 0 || !thinkingLevelRequiredForProvider(provider)}
        onChange={onChange}
      />
    </ObjectProperty>
  )
}

/*
 * Renders the thinking level and service tier fields, and supplies a thinking level itself when
 * the provider requires one and the draft has none. The catalog is looked up only to find that
 * level. Both the automatic and the manual choice go out through onChange as a copy of the draft,
 * so the parent holds the only state.
 */
import type { AgentDraft } from '@quorvel/core/agents/builder/agent-draft.ts'
import { findModelCapabilityEntry, thinkingLevelRequiredForProvider } from '@quorvel/core/agents/model-capabilities.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { runtimeModelsOptions } from '@quorvel/core/runtimes/runtime-models.ts'
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'
import { useQuery } from '@tanstack/react-query'
import { useEffect, useEffectEvent } from 'react'
import { ServiceTierSettingField, ThinkingSettingField } from '../../settings/choosers/model-setting-fields.tsx'

interface AgentExecutionOverridesProps {
  draft: AgentDraft
  runtime: AgentRuntime | undefined
  disabled: boolean
  onChange: (draft: AgentDraft) => void
}

/** The fields for the thinking level and service tier. They are hidden if the model doesn't support them. */
export function AgentExecutionOverrides({ draft, runtime, disabled, onChange }: AgentExecutionOverridesProps) {
  const { t } = useT('agents')
  const { model, thinkingLevel, serviceTier } = draft
  const provider = runtime?.provider ?? ''
  const runtimeOnline = runtime?.status === 'online'

  const needsLevel = runtimeOnline && thinkingLevelRequiredForProvider(provider)
  // The real id is passed only if a level is required, which also implies that the runtime exists
  // and is online.
  const { data: catalog } = useQuery(runtimeModelsOptions(needsLevel ? runtime.id : null))
  const thinking =
    needsLevel && catalog?.supported ? findModelCapabilityEntry(catalog.models, model, provider)?.thinking : undefined
  // An empty default also falls through to the first supported level. With neither, nothing is
  // filled in.
  const defaultLevel = thinking?.default_level || thinking?.supported_levels?.[0]?.value
  const missingLevel = !disabled && model !== '' && thinkingLevel === '' ? defaultLevel : undefined
  // Reads the latest draft when it runs, so the effect can depend on the level alone. Once filled,
  // missingLevel becomes undefined and the effect stays idle until the level is empty again.
  const fillIn = useEffectEvent((level: string) => onChange({ ...draft, thinkingLevel: level }))
  useEffect(() => {
    if (missingLevel) fillIn(missingLevel)
  }, [missingLevel])

  const shared = { runtimeId: runtime?.id, runtimeOnline, provider, model, canEdit: !disabled }
  return (
    <>
      <ThinkingSettingField
        {...shared}
        label={t(($) => $.creation_studio.thinking_label)}
        value={thinkingLevel}
        onChange={(level) => onChange({ ...draft, thinkingLevel: level })}
      />
      <ServiceTierSettingField
        {...shared}
        label={t(($) => $.creation_studio.speed_label)}
        value={serviceTier}
        onChange={(tier) => onChange({ ...draft, serviceTier: tier })}
      />
    </>
  )
}

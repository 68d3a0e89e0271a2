/*
 * Provides the runtime, model and skills rows of an agent's profile card. They get plain data
 * through props and load nothing themselves, so missing values are handled here: the runtime row
 * falls back to what the agent itself says about its runtime, and the model row to a muted text.
 * Long values are truncated or cut to a fixed number of chips to keep the card small.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { deriveRuntimeHealth, type RuntimeHealth } from '@quorvel/core/runtimes/runtime-health.ts'
import { runtimeDisplayLabel } from '@quorvel/core/runtimes/runtime-labels.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'
import { TruncatedTooltip } from '@quorvel/ui/components/truncated-tooltip.tsx'
import { useState } from 'react'
import { CardChip } from '../../actors/profile-card/card-chip.tsx'
import { CardRow } from '../../actors/profile-card/card-rows.tsx'
import { HealthIcon } from '../../runtimes/components/runtime-health.tsx'

interface RuntimeRowProps {
  agent: Pick<Agent, 'runtime_availability' | 'runtime_mode'>
  /** Undefined if the viewer has no access to the agent's runtime. */
  runtime: AgentRuntime | undefined
}

/**
 * The order matters. A cloud agent counts as online whatever its runtime record says; otherwise
 * the record decides. Only without a record is the agent's own availability used: 'unstable'
 * becomes 'recently_lost', and anything other than 'online' or 'unstable' becomes 'offline'.
 */
function healthOf({ agent, runtime }: RuntimeRowProps, now: number): RuntimeHealth {
  if (agent.runtime_mode === 'cloud') return 'online'
  if (runtime) return deriveRuntimeHealth(runtime, now)
  if (agent.runtime_availability === 'online') return 'online'
  return agent.runtime_availability === 'unstable' ? 'recently_lost' : 'offline'
}

export function RuntimeRow({ agent, runtime }: RuntimeRowProps) {
  const { t } = useT('agents')
  // The clock is read once, on mount, which keeps rendering pure. Health is therefore judged
  // against the time the row appeared, not the current time.
  const [openedAt] = useState(() => Date.now())
  const unknown = agent.runtime_mode === 'cloud' ? t(($) => $.row.fallback_runtime_cloud) : undefined
  // The runtime's own label comes first, then the cloud label, then the text for an unknown
  // runtime.
  const label = runtime ? runtimeDisplayLabel(runtime) : (unknown ?? t(($) => $.profile_card.unknown_runtime))
  return (
    <CardRow label={t(($) => $.profile_card.runtime_label)}>
      <HealthIcon health={healthOf({ agent, runtime }, openedAt)} />
      <TruncatedTooltip content={label}>
        <span className="truncate">{label}</span>
      </TruncatedTooltip>
    </CardRow>
  )
}

interface ModelRowProps {
  model: string | null | undefined
  thinkingLevel: string | null | undefined
}

export function ModelRow({ model, thinkingLevel }: ModelRowProps) {
  const { t } = useT('agents')
  // A level of nothing but spaces is trimmed away and gets no chip.
  const level = thinkingLevel?.trim()
  return (
    <CardRow label={t(($) => $.profile_card.model_label)}>
      {model?.trim() ? (
        <TruncatedTooltip content={model}>
          <span className="truncate font-mono text-micro font-normal">{model}</span>
        </TruncatedTooltip>
      ) : (
        <span className="truncate text-muted-foreground">{t(($) => $.profile_card.model_unset)}</span>
      )}
      {level && <CardChip>{level}</CardChip>}
    </CardRow>
  )
}

const SHOWN_SKILLS = 3

export function SkillsRow({ skills }: { skills: readonly string[] }) {
  const { t } = useT('agents')
  // Five skills give 2, shown as "+2" after three chips. Two skills give -1, so there is no such
  // chip.
  const hidden = skills.length - SHOWN_SKILLS
  return (
    <CardRow label={t(($) => $.profile_card.skills_label)} wraps>
      {skills.slice(0, SHOWN_SKILLS).map((skill) => (
        <CardChip key={skill} className="max-w-28">
          {skill}
        </CardChip>
      ))}
      {hidden > 0 && <CardChip className="tabular-nums">{`+${hidden}`}</CardChip>}
    </CardRow>
  )
}

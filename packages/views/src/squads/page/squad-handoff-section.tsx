/*
 * Shows the handoff mode of a squad as two radio options, `leader` and `direct`, and reports a
 * different choice to the parent. The selection is derived from `squad` on each render and is not
 * held in local state, so a click changes what is shown once the parent passes a squad with the
 * new mode. The texts about limits and stop conditions sit inside the `direct` option and appear
 * while that mode is the current one.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Squad } from '@quorvel/core/types/agent.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { RadioGroup } from '@quorvel/ui/components/radio-group.tsx'
import { RadioOption } from '@quorvel/ui/components/radio-option.tsx'
import { ObjectSection, ObjectSectionCard } from '../../layout/object-page/object-section.tsx'

/**
 * The mode without null and undefined, so `onChange` gets a concrete mode even though the squad's
 * own field can be unset.
 */
type HandoffMode = NonNullable<Squad['handoff_mode']>

interface SquadHandoffSectionProps {
  squad: Squad
  leaderName: string
  canManage: boolean
  isPending: boolean
  onChange: (mode: HandoffMode) => void
}

// Fixed limits of the server, which are only displayed here.
const [ROUND_LIMIT, DAILY_LIMIT] = [3, 20]

/** Settings for how the members of a squad delegate work to each other. */
export function SquadHandoffSection({ squad, leaderName, canManage, isPending, onChange }: SquadHandoffSectionProps) {
  const { t } = useT('squads')
  // A squad without a mode counts as `leader`. Choosing `leader` there equals the current value,
  // so `onChange` isn't called and the field stays unset.
  const mode = squad.handoff_mode ?? 'leader'
  const title = t(($) => $.handoff.section_title)
  const disabled = !canManage || isPending
  // Each translated text is also the React key of its badge, so the four texts must differ from
  // each other in every language.
  const guards = [
    t(($) => $.handoff.guard_rounds, { limit: ROUND_LIMIT }),
    t(($) => $.handoff.guard_daily, { limit: DAILY_LIMIT }),
    t(($) => $.handoff.guard_failed),
    t(($) => $.handoff.guard_no_next),
  ]
  const optionClass = 'rounded-none px-4 py-3'
  return (
    <ObjectSection title={title}>
      <ObjectSectionCard className="overflow-hidden">
        <RadioGroup
          aria-label={title}
          value={mode}
          disabled={disabled}
          onValueChange={(next) => next !== mode && onChange(next)}
          className="gap-0 [&>:not(:last-child)]:border-b"
        >
          <RadioOption
            value="leader"
            disabled={disabled}
            className={optionClass}
            title={t(($) => $.handoff.mode_leader_title)}
            hint={t(($) => $.handoff.mode_leader_description, { leader: leaderName })}
          />
          <RadioOption
            value="direct"
            disabled={disabled}
            className={optionClass}
            title={t(($) => $.handoff.mode_direct_title)}
            hint={
              <>
                {t(($) => $.handoff.mode_direct_description)}
                {mode === 'direct' && (
                  <span className="mt-2 flex flex-wrap gap-1.5">
                    {guards.map((guard) => (
                      <Badge key={guard} variant="outline" className="bg-surface">
                        {guard}
                      </Badge>
                    ))}
                  </span>
                )}
              </>
            }
          />
        </RadioGroup>
      </ObjectSectionCard>
    </ObjectSection>
  )
}

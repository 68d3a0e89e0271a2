/*
 * Lets the user choose the agent that leads a squad, grouped into their own agents and the rest of
 * the workspace's. It holds no selection itself: the parent passes the chosen id in and receives
 * the new id back. With no agents to offer, a note replaces the picker.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import { FieldDescription } from '@quorvel/ui/components/field.tsx'
import { useId } from 'react'
import { FormActorPicker } from '../../actors/form-actor-picker.tsx'

interface LeaderPickerProps {
  /** The agents that can be selected as leader. */
  agents: readonly Agent[]
  currentUserId: string | null
  /** The id of the selected agent, or an empty text. */
  value: string
  onChange: (agentId: string) => void
}

export function LeaderPicker({ agents, currentUserId, value, onChange }: LeaderPickerProps) {
  const { t } = useT('modals')
  const labelId = useId()
  // Undefined for the empty text and also for an id that is no longer among the agents; the picker
  // then gets no chosen entry.
  const leader = agents.find(({ id }) => id === value)
  // Without the null check, an agent with a null owner would count as owned when nobody is signed
  // in. Each agent falls into exactly one of the two groups.
  const isOwn = ({ owner_id }: Agent) => currentUserId !== null && owner_id === currentUserId
  // The const assertion keeps the type as the literal 'agent' instead of widening it to string.
  const choiceOf = ({ id, name }: Agent) => ({ type: 'agent', id, name }) as const
  return (
    <div className="flex flex-col gap-1.5">
      <span id={labelId} className="text-label">
        {t(($) => $.create_squad.leader_label)}
      </span>
      <FieldDescription>{t(($) => $.create_squad.leader_hint)}</FieldDescription>
      {agents.length === 0 ? (
        <p className="rounded-md border border-dashed border-input p-3 text-label font-normal text-muted-foreground">
          {t(($) => $.create_squad.no_agents)}
        </p>
      ) : (
        <FormActorPicker
          labelId={labelId}
          sections={[
            { label: t(($) => $.create_squad.group_my_agents), choices: agents.filter(isOwn).map(choiceOf) },
            {
              label: t(($) => $.create_squad.group_workspace_agents),
              choices: agents.filter((agent) => !isOwn(agent)).map(choiceOf),
            },
          ]}
          chosen={leader && choiceOf(leader)}
          placeholder={t(($) => $.create_squad.leader_placeholder)}
          searchPlaceholder={t(($) => $.create_squad.picker_search_placeholder)}
          onPick={({ id }) => onChange(id)}
        >
          <span className="min-w-0 flex-1">
            <span className="block truncate">{leader?.name}</span>
            {leader?.description && (
              <span className="block truncate text-caption text-muted-foreground">{leader.description}</span>
            )}
          </span>
        </FormActorPicker>
      )}
    </div>
  )
}

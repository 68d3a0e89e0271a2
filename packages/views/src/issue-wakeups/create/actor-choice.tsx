/*
 * Turns workspace queries for members, agents and squads into pills that pick one actor. The
 * exported components tag the entries of each list with their actor type and hand them as sections
 * to one shared pill, which finds the current choice in them and reports a pick as a pair of type
 * and id. The selection belongs to the caller, while the pill keeps only its open state and the
 * search text. AgentChoice converts between that pair and the plain id strings that its callers
 * hold.
 */
import { agentListOptions } from '@quorvel/core/agents/agent-list.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { squadListOptions } from '@quorvel/core/squads/squad-list.ts'
import type { WakeupDraft } from '@quorvel/core/issue-wakeups/wakeup-draft.ts'
import type { ActorType } from '@quorvel/core/types/actor.ts'
import { memberListOptions } from '@quorvel/core/workspace/members.ts'
import { PillButton } from '@quorvel/ui/components/pill-button.tsx'
import { useQuery } from '@tanstack/react-query'
import { Bot, ChevronDown } from 'lucide-react'
import { useState, type ReactNode } from 'react'
import { ActorMark } from '../../actors/actor-mark.tsx'
import { ActorChoiceLabel, ActorSections } from '../../actors/actor-sections.tsx'
import { PickerItem } from '../../pickers/picker-item.tsx'
import { PropertyPicker } from '../../pickers/property-picker.tsx'
import { useRunnableAgents } from './use-runnable-agents.ts'

/**
 * The type and the id identify an actor together: both must match before a row counts as selected,
 * so an equal id in another section is not mistaken for it.
 */
interface Actor<Type extends ActorType> {
  type: Type
  id: string
}

interface NamedActor<Type extends ActorType> extends Actor<Type> {
  name: string
}

interface ActorPillProps<Type extends ActorType> {
  /**
   * The label is optional because a pill with a single list, such as the one for agents, needs no
   * heading.
   */
  sections: readonly { label?: string; choices: readonly NamedActor<Type>[] }[]
  value: Actor<Type> | null
  onChange: (value: Actor<Type> | null) => void
  placeholder: string
  icon?: ReactNode
  /** Adds a first row that clears the choice, with the text of the placeholder. */
  hasEmptyRow?: boolean
}

/**
 * A squad is shown by its name alone. When one is selected, the trigger shows neither a portrait
 * nor the fallback icon, because the false result is rendered as nothing.
 */
const hasPortrait = (type: ActorType) => type !== 'squad'

/** A pill that opens a searchable list of members, agents or squads. */
function ActorPill<Type extends ActorType>({
  sections,
  value,
  onChange,
  placeholder,
  icon,
  hasEmptyRow = false,
}: ActorPillProps<Type>) {
  const [open, setOpen] = useState(false)
  // The text narrows only the sections. The empty row is rendered outside them, so it stays
  // visible whatever is typed.
  const [search, setSearch] = useState('')
  // Stays undefined while the lists load, and also when the selected actor is in none of them,
  // such as an agent archived since. The trigger then falls back to the placeholder and the icon,
  // although the value is still set.
  const current = sections
    .flatMap(({ choices }) => choices)
    .find(({ type, id }) => type === value?.type && id === value.id)
  // Every pick ends here, so the list closes after each one. Null comes from the empty row, and
  // other rows pass on only type and id, without the name.
  const pick = (next: Actor<Type> | null) => {
    onChange(next)
    setOpen(false)
  }
  return (
    <PropertyPicker
      open={open}
      onOpenChange={setOpen}
      align="start"
      width="w-56"
      searchable
      onSearchChange={setSearch}
      triggerRender={<PillButton className={current ? 'text-foreground' : undefined} />}
      trigger={
        <>
          {current && value
            ? hasPortrait(value.type) && <ActorMark actorType={value.type} actorId={value.id} size="xs" />
            : icon}
          <span className="truncate">{current?.name ?? placeholder}</span>
          <ChevronDown size={12} aria-hidden className="flex-none text-faint-foreground" />
        </>
      }
    >
      {hasEmptyRow && (
        <PickerItem emptyValue selected={!value} onClick={() => pick(null)}>
          {icon}
          <span className="truncate">{placeholder}</span>
        </PickerItem>
      )}
      <ActorSections
        sections={sections}
        search={search}
        isSelected={({ type, id }) => type === value?.type && id === value.id}
        onPick={({ type, id }: NamedActor<Type>) => pick({ type, id })}
        empty={hasEmptyRow ? null : undefined}
      >
        {(choice) =>
          hasPortrait(choice.type) ? <ActorChoiceLabel {...choice} /> : <span className="truncate">{choice.name}</span>
        }
      </ActorSections>
    </PropertyPicker>
  )
}

/**
 * Default for queries without data. The element type never lets the same constant stand in for a
 * list of members, agents or squads.
 */
const nobody: never[] = []

/**
 * Copies only id and name, so the other fields of an actor don't reach the label component when a
 * choice is spread into its props.
 */
const choicesOf = <Type extends ActorType>(
  type: Type,
  actors: readonly { id: string; name: string }[],
): NamedActor<Type>[] => actors.map(({ id, name }) => ({ type, id, name }))

/**
 * Archived agents are left out, so they can't be newly chosen.
 */
function useActiveAgents(ws: string) {
  const { data: agents = nobody } = useQuery(agentListOptions(ws))
  return choicesOf(
    'agent',
    agents.filter(({ archived_at }) => !archived_at),
  )
}

/**
 * The id of a choice is the member's user_id, which is therefore what ends up in the draft.
 */
function useMembers(ws: string) {
  const { data: members = nobody } = useQuery(memberListOptions(ws))
  return members.map(({ user_id: id, name }) => ({ type: 'member' as const, id, name }))
}

interface AgentChoiceProps {
  workspaceId: string
  /** The id of the selected agent, or an empty string. */
  value: string
  /**
   * Receives an empty string when the row for any agent is picked, mirroring the meaning of an
   * empty value.
   */
  onChange: (agentId: string) => void
  placeholder: string
  /** Adds a row for any agent. */
  allowAny?: boolean
  /** Offers only the agents that the signed-in member may wake. */
  runnableOnly?: boolean
}

export function AgentChoice({
  workspaceId,
  value,
  onChange,
  placeholder,
  allowAny = false,
  runnableOnly = false,
}: AgentChoiceProps) {
  // Both lists are built on every render because hooks can't be called conditionally. They use the
  // same query options and so share one cache entry.
  const runnable = choicesOf('agent', useRunnableAgents(workspaceId))
  const active = useActiveAgents(workspaceId)
  return (
    <ActorPill
      sections={[{ choices: runnableOnly ? runnable : active }]}
      value={value ? { type: 'agent', id: value } : null}
      onChange={(next) => onChange(next?.id ?? '')}
      placeholder={placeholder}
      icon={<Bot size={14} aria-hidden className="flex-none" />}
      hasEmptyRow={allowAny}
    />
  )
}

/**
 * The key ties the value and the callback to the same draft field, so a reply pill can't be wired
 * to the assignee by mistake.
 */
interface ActorChoiceProps<Key extends 'replyActor' | 'assignee'> {
  workspaceId: string
  value: WakeupDraft[Key]
  onChange: (value: WakeupDraft[Key]) => void
}

/** Picks whose reply the rule waits for. */
export function ActorChoice({ workspaceId, value, onChange }: ActorChoiceProps<'replyActor'>) {
  // A null value means that a reply from anyone counts, which is why this pill has the empty row.
  const { t } = useT('issues')
  return (
    <ActorPill
      sections={[
        { label: t(($) => $.wakeups.create.members), choices: useMembers(workspaceId) },
        { label: t(($) => $.wakeups.create.agents), choices: useActiveAgents(workspaceId) },
      ]}
      value={value}
      onChange={onChange}
      placeholder={t(($) => $.wakeups.create.anyone)}
      hasEmptyRow
    />
  )
}

/** Picks the assignee that the rule waits for. */
export function AssigneeChoice({ workspaceId, value, onChange }: ActorChoiceProps<'assignee'>) {
  // Without an empty row, a chosen assignee can be replaced here but not cleared. The draft loses
  // it when FieldParams switches to another kind of field.
  const { t } = useT('issues')
  const { data: squads = nobody } = useQuery(squadListOptions(workspaceId))
  return (
    <ActorPill
      sections={[
        { label: t(($) => $.wakeups.create.members), choices: useMembers(workspaceId) },
        { label: t(($) => $.wakeups.create.agents), choices: useActiveAgents(workspaceId) },
        { label: t(($) => $.wakeups.create.squads), choices: choicesOf('squad', squads) },
      ]}
      value={value}
      onChange={onChange}
      placeholder={t(($) => $.wakeups.create.choose_assignee)}
    />
  )
}

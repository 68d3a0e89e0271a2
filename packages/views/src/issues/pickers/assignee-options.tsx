/*
 * Renders the rows from which an assignee is chosen: one for nobody, then sections of recent
 * picks, members, agents and squads. The lists arrive already filtered; each entry is turned into
 * one common shape, which serves for marking the current assignee and for reporting a pick. A pick
 * of somebody new is first recorded for the frequent assignees, if the caller wants that, and then
 * handed to `onPick`.
 */
import { useRecordAssigneePick, type AssigneeType } from '@quorvel/core/issues/stores/assignee-picks.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { UserRoundMinus } from 'lucide-react'
import { ActorSections, type ActorChoice } from '../../actors/actor-sections.tsx'
import { PickerEmpty, PickerItem } from '../../pickers/picker-item.tsx'
import type { AssigneeChoices, RecentAssignee } from './use-assignee-choices.ts'

/** The new assignee. Both fields are null to remove the assignee. For members, the id is that of the user. */
export interface Assignment {
  assignee_type: AssigneeType | null
  assignee_id: string | null
}

export interface CurrentAssignee {
  assigneeType?: string | null
  assigneeId?: string | null
}

export interface AssigneeOptionsProps extends CurrentAssignee {
  choices: AssigneeChoices
  /**
   * Used here only to decide whether the notice for no matches may appear. Text of nothing but
   * spaces counts as no search.
   */
  filter: string
  /** Whether the picker is for several issues with different assignees. */
  mixed?: boolean
  /** Whether to count the choice for the list of frequent assignees. Set to false if the caller does that itself. */
  recordPicks?: boolean
  /**
   * Also called when the current assignee is picked again, so it does not imply a change.
   */
  onPick: (assignment: Assignment) => void
}

interface Choice extends ActorChoice {
  type: AssigneeType
}

/**
 * Brings the three kinds of entry into one shape. A member is identified by `user_id`, since that
 * is what an assignment holds; with another id, the current member would not be marked.
 */
const choiceOf = (entry: RecentAssignee): Choice => {
  if (entry.type === 'member') return { type: 'member', id: entry.member.user_id, name: entry.member.name }
  if (entry.type === 'squad') return { type: 'squad', id: entry.squad.id, name: entry.squad.name }
  const { id, name, visibility } = entry.agent
  return { type: 'agent', id, name, isPrivate: visibility === 'private' }
}

export function AssigneeOptions({
  choices: { recent, filteredMembers, filteredAgents, filteredSquads },
  filter,
  assigneeType,
  assigneeId,
  mixed = false,
  recordPicks = true,
  onPick,
}: AssigneeOptionsProps) {
  const { t } = useT('issues')
  const record = useRecordAssigneePick()
  // Half a pair, such as a type without an id, counts as unassigned.
  const isAssigned = Boolean(assigneeType && assigneeId)
  // Compares type and id together. `mixed` plays no part here: it only keeps the row for nobody
  // unmarked.
  const isCurrent = ({ type, id }: Choice) => type === assigneeType && id === assigneeId

  return (
    <>
      <PickerItem
        emptyValue
        selected={!mixed && !isAssigned}
        onClick={() => onPick({ assignee_type: null, assignee_id: null })}
      >
        <UserRoundMinus size={16} className="text-muted-foreground" />
        {t(($) => $.pickers.assignee.trigger_unassigned)}
      </PickerItem>
      <ActorSections
        sections={[
          { label: t(($) => $.pickers.assignee.recent_group), choices: recent.map(choiceOf) },
          {
            label: t(($) => $.pickers.assignee.members_group),
            choices: filteredMembers.map((member) => choiceOf({ type: 'member', member })),
          },
          {
            label: t(($) => $.pickers.assignee.agents_group),
            choices: filteredAgents.map((agent) => choiceOf({ type: 'agent', agent })),
          },
          {
            label: t(($) => $.pickers.assignee.squads_group),
            choices: filteredSquads.map((squad) => choiceOf({ type: 'squad', squad })),
          },
        ]}
        isSelected={isCurrent}
        onPick={(choice) => {
          // Picking the current assignee again does not raise their count. If the agent "fern" is
          // assigned and picked, nothing is recorded, but `onPick` still runs. The row for nobody
          // has its own handler and records nothing.
          if (recordPicks && !isCurrent(choice)) record(choice.type, choice.id)
          onPick({ assignee_type: choice.type, assignee_id: choice.id })
        }}
        empty={filter.trim() !== '' && <PickerEmpty />}
      />
    </>
  )
}

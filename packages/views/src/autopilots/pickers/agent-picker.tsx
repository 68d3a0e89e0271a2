/*
 * Builds one list of choices from two queries, agents and squads, and shows it as two searchable
 * sections in a popup. The same list serves to find the current assignee for the button's label,
 * so an assignee that isn't in it is shown as unchosen. The selection belongs to the caller: a
 * pick is reported through `onChange` or `emptyOption.onSelect` and comes back as `assignee`. Only
 * the open state and the search text are kept here.
 */
import { agentListOptions } from '@quorvel/core/agents/agent-list.ts'
import { isAgentRuntimeBound } from '@quorvel/core/agents/permissions.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { squadListOptions } from '@quorvel/core/squads/squad-list.ts'
import { useQuery } from '@tanstack/react-query'
import { Bot, CircleDashed } from 'lucide-react'
import { useState, type ReactElement, type ReactNode } from 'react'
import { ActorChoiceLabel, ActorSections, type ActorChoice } from '../../actors/actor-sections.tsx'
import { FormTriggerChevron } from '../../pickers/form-trigger-chevron.tsx'
import { PickerItem } from '../../pickers/picker-item.tsx'
import { PropertyPicker } from '../../pickers/property-picker.tsx'

/**
 * `id` is an agent's or a squad's depending on `type`, so the two must be stored and compared
 * together.
 */
export interface AgentAssignee {
  type: 'agent' | 'squad'
  id: string
}

export interface AgentPickerProps {
  assignee: AgentAssignee | null
  /**
   * Is never called with null. Clearing the selection goes through `emptyOption.onSelect` instead.
   */
  onChange: (assignee: AgentAssignee) => void
  /** The content of the button that opens the list. */
  trigger?: ReactNode
  /** The full-width button of a form, which opens the list. */
  triggerRender?: ReactElement
  /** An additional first row that clears the selection. */
  emptyOption?: { label: string; onSelect: () => void }
  align?: 'start' | 'center' | 'end'
}

/**
 * The type stays on each choice so that the merged list can be split into sections again and a
 * pick can be reported as an `AgentAssignee`.
 */
interface Choice extends ActorChoice {
  type: AgentAssignee['type']
}

/**
 * An array of `never` fits both queries, so it can stand in for agents and for squads until their
 * data is there.
 */
const nobody: never[] = []

/** The active agents and squads. Those without a runtime can't be chosen, because they could never run. */
function useChoices(): Choice[] {
  const { t } = useT('autopilots')
  const ws = useWorkspaceId()
  const { data: agents = nobody } = useQuery(agentListOptions(ws))
  const { data: squads = nobody } = useQuery(squadListOptions(ws))
  const active = agents.filter(({ archived_at }) => !archived_at)
  // Built from active agents only, because squads are checked against it by their leader. A squad
  // whose leader is archived therefore gets an obstacle, even if that agent still has a runtime.
  const workers = new Set(active.filter(isAgentRuntimeBound).map(({ id }) => id))
  return [
    ...active.map(({ id, name }): Choice => ({
      type: 'agent',
      id,
      name,
      obstacle: workers.has(id) ? undefined : t(($) => $.agent_picker.agent_runtime_required),
    })),
    ...squads
      .filter(({ archived_at }) => !archived_at)
      .map(({ id, name, leader_id }): Choice => ({
        type: 'squad',
        id,
        name,
        obstacle: workers.has(leader_id ?? '') ? undefined : t(($) => $.agent_picker.squad_runtime_required),
      })),
  ]
}

/** Selects the agent or squad that runs an autopilot or quick action. */
export function AgentPicker({
  assignee,
  onChange,
  trigger,
  triggerRender,
  emptyOption,
  align = 'start',
}: AgentPickerProps) {
  const { t } = useT('autopilots')
  const [open, setOpen] = useState(false)
  const [search, setSearch] = useState('')
  const choices = useChoices()
  // With no assignee, `type` is compared with undefined, so no row is marked as selected.
  const isCurrent = ({ type, id }: Choice) => type === assignee?.type && id === assignee.id
  const current = choices.find(isCurrent)
  const emptyLabel = emptyOption && (
    <>
      <CircleDashed size={16} className="text-muted-foreground" />
      <span className="truncate">{emptyOption.label}</span>
    </>
  )
  const unchosen = (
    <>
      <Bot size={16} className="text-muted-foreground" />
      <span className="truncate text-muted-foreground">{t(($) => $.agent_picker.select_assignee)}</span>
    </>
  )
  // There are three cases. A listed assignee shows its own label. A null assignee shows the empty
  // option's label if there is one. An assignee that isn't listed, because it is archived or the
  // lists are still loading, shows the prompt to choose and not the empty label, which would claim
  // that nothing is set.
  const content = current ? <ActorChoiceLabel {...current} /> : (!assignee && emptyLabel) || unchosen

  return (
    <PropertyPicker
      open={open}
      onOpenChange={setOpen}
      trigger={
        trigger ?? (
          <>
            {content}
            {triggerRender && <FormTriggerChevron />}
          </>
        )
      }
      triggerRender={triggerRender}
      align={align}
      width="w-64"
      searchable
      searchPlaceholder={t(($) => $.agent_picker.filter_placeholder)}
      onSearchChange={setSearch}
    >
      {emptyOption && (
        <PickerItem
          emptyValue
          selected={!assignee}
          onClick={() => {
            emptyOption.onSelect()
            // `open` is controlled here, so a pick has to close the list explicitly.
            setOpen(false)
          }}
        >
          {emptyLabel}
        </PickerItem>
      )}
      <ActorSections
        sections={[
          { label: t(($) => $.agent_picker.agents_group), choices: choices.filter(({ type }) => type === 'agent') },
          { label: t(($) => $.agent_picker.squads_group), choices: choices.filter(({ type }) => type === 'squad') },
        ]}
        search={search}
        isSelected={isCurrent}
        onPick={({ type, id }) => {
          // Passes on just the two fields of an `AgentAssignee`, without the name and obstacle
          // that a choice also carries.
          onChange({ type, id })
          setOpen(false)
        }}
      />
    </PropertyPicker>
  )
}

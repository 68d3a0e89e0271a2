import { agentListOptions } from '@quorvel/core/agents/agent-list.ts'
import { isAgentRuntimeBound } from '@quorvel/core/agents/permissions.ts'
import { useNameMatch } from '@quorvel/core/lib/pinyin.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { squadListOptions } from '@quorvel/core/squads/squad-list.ts'
import { useQuery } from '@tanstack/react-query'
import { Bot, CircleDashed } from 'lucide-react'
import { useState, type ReactElement, type ReactNode } from 'react'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { LongList } from '../../pickers/long-list.tsx'
import { PickerEmpty, PickerItem, PickerSection } from '../../pickers/picker-item.tsx'
import { PropertyPicker } from '../../pickers/property-picker.tsx'

export interface AgentAssignee {
  type: 'agent' | 'squad'
  id: string
}

export interface AgentPickerProps {
  assignee: AgentAssignee | null
  onChange: (assignee: AgentAssignee) => void
  /** The content of the button that opens the list. */
  trigger?: ReactNode
  /** Replaces the button that opens the list. */
  triggerRender?: ReactElement
  /** An additional first row that clears the selection. */
  emptyOption?: { label: string; onSelect: () => void }
  align?: 'start' | 'center' | 'end'
}

interface Choice extends AgentAssignee {
  name: string
  /** Whether the agent has a runtime. Without one, it could never run. */
  canWork: boolean
}

const nobody: never[] = []

function useChoices(): Choice[] {
  const ws = useWorkspaceId()
  const { data: agents = nobody } = useQuery(agentListOptions(ws))
  const { data: squads = nobody } = useQuery(squadListOptions(ws))
  const active = agents.filter(({ archived_at }) => !archived_at)
  const workers = new Set(active.filter(isAgentRuntimeBound).map(({ id }) => id))
  return [
    ...active.map(({ id, name }): Choice => ({ type: 'agent', id, name, canWork: workers.has(id) })),
    ...squads
      .filter(({ archived_at }) => !archived_at)
      .map(({ id, name, leader_id }): Choice => ({ type: 'squad', id, name, canWork: workers.has(leader_id ?? '') })),
  ]
}

function ChoiceLabel({ type, id, name }: Choice) {
  return (
    <>
      <ActorAvatar actorType={type} actorId={id} size="xs" showStatusDot={type === 'agent'} profileLink={false} />
      <span className="truncate">{name}</span>
    </>
  )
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
  const nameMatches = useNameMatch()
  const choices = useChoices()
  const isCurrent = ({ type, id }: Choice) => type === assignee?.type && id === assignee.id
  const current = choices.find(isCurrent)
  const shown = open ? choices.filter(({ name }) => nameMatches(name, search)) : nobody
  const groups = [
    {
      type: 'agent',
      label: t(($) => $.agent_picker.agents_group),
      obstacle: t(($) => $.agent_picker.agent_runtime_required),
    },
    {
      type: 'squad',
      label: t(($) => $.agent_picker.squads_group),
      obstacle: t(($) => $.agent_picker.squad_runtime_required),
    },
  ].map((group) => ({ ...group, entries: shown.filter(({ type }) => type === group.type) }))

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
  const content = current ? <ChoiceLabel {...current} /> : (!assignee && emptyLabel) || unchosen

  return (
    <PropertyPicker
      open={open}
      onOpenChange={setOpen}
      trigger={trigger ?? content}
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
            setOpen(false)
          }}
        >
          {emptyLabel}
        </PickerItem>
      )}
      {shown.length === 0 && <PickerEmpty />}
      {groups.map(
        ({ type, label, obstacle, entries }) =>
          entries.length > 0 && (
            <PickerSection key={type} label={label}>
              <LongList entries={entries}>
                {(choice) => (
                  <PickerItem
                    key={choice.id}
                    selected={isCurrent(choice)}
                    disabled={!choice.canWork}
                    tooltip={choice.canWork ? undefined : obstacle}
                    onClick={() => {
                      onChange({ type: choice.type, id: choice.id })
                      setOpen(false)
                    }}
                  >
                    <ChoiceLabel {...choice} />
                  </PickerItem>
                )}
              </LongList>
            </PickerSection>
          ),
      )}
    </PropertyPicker>
  )
}

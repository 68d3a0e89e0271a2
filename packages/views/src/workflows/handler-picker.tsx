import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { agentListOptions } from '@quorvel/core/agents/agent-list.ts'
import type { StepHandler } from '@quorvel/core/api/endpoints/workflows.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { squadListOptions } from '@quorvel/core/squads/squad-list.ts'
import type { ActorRef } from '@quorvel/core/types/actor.ts'
import { memberListOptions } from '@quorvel/core/workspace/members.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { useQuery } from '@tanstack/react-query'
import { ChevronsUpDown, UserStar } from 'lucide-react'
import { useState } from 'react'
import { ActorAvatar } from '../actors/actor-avatar.tsx'
import { ActorSections } from '../actors/actor-sections.tsx'
import { PickerItem } from '../pickers/picker-item.tsx'
import { PropertyPicker } from '../pickers/property-picker.tsx'

interface HandlerPickerProps {
  /** What can be selected: "agent" includes squads, and "member" includes the project's lead. */
  kind: 'agent' | 'member'
  value: StepHandler
  disabled: boolean
  onChange: (handler: StepHandler) => void
}

interface Candidate extends ActorRef {
  type: 'agent' | 'squad' | 'member'
  name: string
}

const nobody: never[] = []

/** Selects who is assigned to issues that enter a column. */
export function HandlerPicker({ kind, value, disabled, onChange }: HandlerPickerProps) {
  const { t } = useT('issues')
  const ws = useWorkspaceId()
  const isAgent = kind === 'agent'
  const { data: agents = nobody } = useQuery(agentListOptions(isAgent ? ws : ''))
  const { data: squads = nobody } = useQuery(squadListOptions(isAgent ? ws : ''))
  const { data: members = nobody } = useQuery(memberListOptions(isAgent ? '' : ws))
  const { getActorName } = useActorName()
  const [open, setOpen] = useState(false)
  const [search, setSearch] = useState('')
  const isSearching = search.trim() !== ''

  const pick = (handler: StepHandler) => {
    onChange(handler)
    setOpen(false)
  }
  const isActive = ({ archived_at: archivedAt }: { archived_at?: string | null }) => !archivedAt
  const sections: { label?: string; choices: Candidate[] }[] = [
    { choices: agents.filter(isActive).map(({ id, name }) => ({ type: 'agent', id, name })) },
    {
      label: t(($) => $.pickers.assignee.squads_group),
      choices: squads.filter(isActive).map(({ id, name }) => ({ type: 'squad', id, name })),
    },
    {
      label: t(($) => $.workflows.handoff.members),
      choices: members.map(({ user_id: id, name }) => ({ type: 'member', id, name })),
    },
  ]

  const placeholder = isAgent ? t(($) => $.workflows.handoff.pick_agent) : t(($) => $.workflows.handoff.pick_member)
  const actor: ActorRef | null =
    (value.type === 'agent' || value.type === 'squad' || value.type === 'member') && value.id
      ? { type: value.type, id: value.id }
      : null
  const projectLead = t(($) => $.workflows.handler.project_lead)
  const chosen = value.type === 'project_lead' ? projectLead : actor && getActorName(actor.type, actor.id)
  return (
    <PropertyPicker
      open={open && !disabled}
      onOpenChange={setOpen}
      align="start"
      width="w-64"
      searchable
      searchPlaceholder={
        isAgent ? t(($) => $.workflows.handoff.search_agents) : t(($) => $.workflows.handoff.search_members)
      }
      onSearchChange={setSearch}
      triggerRender={
        <Button
          variant="outline"
          disabled={disabled}
          aria-label={chosen ? `${placeholder}: ${chosen}` : placeholder}
          className="w-full justify-start font-normal"
        />
      }
      trigger={
        <>
          {actor && <ActorAvatar actorType={actor.type} actorId={actor.id} size="xs" profileLink={false} />}
          <span className={chosen ? 'truncate' : 'truncate text-muted-foreground'}>{chosen ?? placeholder}</span>
          <ChevronsUpDown size={14} className="ml-auto text-muted-foreground" />
        </>
      }
    >
      {!isAgent && !isSearching && (
        <PickerItem selected={value.type === 'project_lead'} onClick={() => pick({ type: 'project_lead' })}>
          <UserStar size={16} className="flex-none text-muted-foreground" />
          <span className="truncate">{projectLead}</span>
        </PickerItem>
      )}
      <ActorSections
        sections={sections}
        search={search}
        isSelected={({ type, id }) => value.type === type && value.id === id}
        onPick={({ type, id }) => pick({ type, id })}
        empty={isAgent || isSearching ? undefined : null}
      />
    </PropertyPicker>
  )
}

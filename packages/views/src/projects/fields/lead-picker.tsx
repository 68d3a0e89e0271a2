import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { agentListOptions } from '@quorvel/core/agents/agent-list.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { canChangeProjectLead, useProjectAccessManagerId } from '@quorvel/core/projects/project-access.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { memberListOptions, useCurrentMember } from '@quorvel/core/workspace/members.ts'
import { useQuery } from '@tanstack/react-query'
import { UserMinus } from 'lucide-react'
import { cloneElement, useState, type ReactElement } from 'react'
import { ActorSections, type ActorChoice } from '../../actors/actor-sections.tsx'
import { PickerItem } from '../../pickers/picker-item.tsx'
import { PropertyPicker } from '../../pickers/property-picker.tsx'
import { DeferredPopup } from '../../popups/deferred-popup.tsx'

/** The lead of a project: a member, identified by user id, or an agent. Both fields are null if there is no lead. */
export type ProjectLead = Pick<Project, 'lead_type' | 'lead_id'>

interface LeadMenuProps {
  lead: ProjectLead
  onChange: (lead: ProjectLead) => void
  triggerRender: ReactElement<{ disabled?: boolean }>
  disabled?: boolean
  align?: 'start' | 'end'
}

/** Menu of the members and agents who can lead a project. */
export function LeadMenu({ triggerRender, disabled = false, ...props }: LeadMenuProps) {
  if (disabled) return cloneElement(triggerRender, { disabled: true })
  return (
    <DeferredPopup triggerRender={triggerRender}>
      {(open, setOpen) => <OpenedLeadMenu {...props} triggerRender={triggerRender} open={open} setOpen={setOpen} />}
    </DeferredPopup>
  )
}

interface OpenedLeadMenuProps extends Omit<LeadMenuProps, 'disabled'> {
  open: boolean
  setOpen: (open: boolean) => void
}

interface LeadChoice extends ActorChoice {
  type: 'member' | 'agent'
}

const nobody: never[] = []

function OpenedLeadMenu({ lead, onChange, triggerRender, align = 'start', open, setOpen }: OpenedLeadMenuProps) {
  const { t } = useT('projects')
  const ws = useWorkspaceId()
  const { data: members = nobody } = useQuery(memberListOptions(ws))
  const { data: agents = nobody } = useQuery(agentListOptions(ws))
  const [search, setSearch] = useState('')

  const choose = (type: ProjectLead['lead_type'], id: string | null) => {
    onChange({ lead_type: type, lead_id: id })
    setOpen(false)
  }
  return (
    <PropertyPicker
      open={open}
      onOpenChange={setOpen}
      align={align}
      width="w-60"
      searchable
      searchPlaceholder={t(($) => $.lead.assign_placeholder)}
      onSearchChange={setSearch}
      triggerRender={triggerRender}
    >
      <PickerItem emptyValue selected={!lead.lead_type || !lead.lead_id} onClick={() => choose(null, null)}>
        <UserMinus size={16} className="flex-none text-muted-foreground" />
        <span className="truncate">{t(($) => $.lead.no_lead)}</span>
      </PickerItem>
      <ActorSections
        sections={[
          {
            label: t(($) => $.lead.members_group),
            choices: members.map(({ user_id, name }) => ({ type: 'member', id: user_id, name })),
          },
          {
            label: t(($) => $.lead.agents_group),
            choices: agents
              .filter(({ archived_at }) => !archived_at)
              .map(({ id, name }) => ({ type: 'agent', id, name })),
          },
        ]}
        search={search}
        isSelected={({ type, id }) => lead.lead_type === type && lead.lead_id === id}
        onPick={({ type, id }: LeadChoice) => choose(type, id)}
        empty={
          search.trim() !== '' && (
            <p className="px-2 py-3 text-center text-label font-normal text-muted-foreground">
              {t(($) => $.lead.no_results)}
            </p>
          )
        }
      />
    </PropertyPicker>
  )
}

interface ProjectLeadPickerProps {
  project: Project
  handleUpdate: (lead: ProjectLead) => void
  /** Renders the button that opens the picker. `leadName` is null if the project has no lead. */
  renderTrigger: (leadName: string | null) => ReactElement<{ disabled?: boolean }>
  align?: 'start' | 'end'
}

/** Picker for the lead of an existing project. For guests, the caller must make it inert. */
export const ProjectLeadPicker = (props: ProjectLeadPickerProps) =>
  // Only private projects restrict who may change the lead. A board has hundreds of others, which skip the check.
  props.project.visibility === 'private' ? <PrivateLeadPicker {...props} /> : <LeadPicker {...props} />

function PrivateLeadPicker(props: ProjectLeadPickerProps) {
  const { project } = props
  const ws = useWorkspaceId()
  const { userId, role } = useCurrentMember(ws)
  const managerId = useProjectAccessManagerId(ws, project, userId, role)
  return <LeadPicker {...props} disabled={!canChangeProjectLead(project, userId, role, managerId)} />
}

function LeadPicker({
  project,
  handleUpdate,
  renderTrigger,
  ...menu
}: ProjectLeadPickerProps & Pick<LeadMenuProps, 'disabled'>) {
  const { getActorName } = useActorName()
  const { lead_type: type, lead_id: id } = project
  return (
    <LeadMenu
      lead={project}
      onChange={handleUpdate}
      triggerRender={renderTrigger(type && id ? getActorName(type, id) : null)}
      {...menu}
    />
  )
}

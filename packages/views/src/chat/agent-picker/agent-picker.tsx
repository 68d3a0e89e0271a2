/*
 * Provides a searchable picker for the agent of a chat. It filters the agents by name, splits them
 * by owner into two sections and renders each through a list component made for many entries.
 * Choosing an agent informs the parent and closes the picker, which keeps only its open state and
 * search text. The selected agent belongs to the parent and comes back as an id.
 */
import { isAgentRuntimeBound } from '@quorvel/core/agents/permissions.ts'
import { useNameMatch } from '@quorvel/core/lib/pinyin.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { useState, type ReactElement, type ReactNode } from 'react'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { LongList } from '../../pickers/long-list.tsx'
import { PickerEmpty, PickerItem, PickerSection } from '../../pickers/picker-item.tsx'
import { PropertyPicker } from '../../pickers/property-picker.tsx'

interface AgentPickerItemProps {
  agent: Agent
  isCurrent: boolean
  onSelect: (agent: Agent) => void
}

/** An option for an agent. Agents without a runtime are disabled, because they could never reply. */
function AgentPickerItem({ agent, isCurrent, onSelect }: AgentPickerItemProps) {
  const { t } = useT('chat')
  // Decides three things together: whether the row is disabled, its explaining tooltip and its
  // warning badge.
  const canAnswer = isAgentRuntimeBound(agent)
  return (
    <PickerItem
      selected={isCurrent}
      disabled={!canAnswer}
      tooltip={canAnswer ? undefined : t(($) => $.window.agent_needs_runtime_hint)}
      onClick={() => onSelect(agent)}
    >
      <ActorAvatar actorType="agent" actorId={agent.id} size="sm" showStatusDot enableHoverCard profileLink={false} />
      <span className="min-w-0 truncate">{agent.name}</span>
      {!canAnswer && <Badge variant="warning">{t(($) => $.window.agent_needs_runtime)}</Badge>}
    </PickerItem>
  )
}

export interface AgentPickerProps {
  agents: readonly Agent[]
  userId: string | undefined
  /** The id of the agent with a check mark. */
  currentAgentId?: string | undefined
  onSelect: (agent: Agent) => void
  /**
   * This prop, triggerRender and tooltip aren't read here. They are collected by the rest
   * parameter and passed on to PropertyPicker.
   */
  trigger?: ReactNode
  triggerRender?: ReactElement
  tooltip?: ReactNode
  side?: 'top' | 'bottom'
  align?: 'start' | 'center' | 'end'
}

const noAgents: readonly Agent[] = []

/** Selects the agent for a chat. The user's own agents are listed first. */
export function AgentPicker({
  agents,
  userId,
  currentAgentId,
  onSelect,
  side = 'bottom',
  align = 'start',
  ...trigger
}: AgentPickerProps) {
  const { t } = useT('chat')
  const [open, setOpen] = useState(false)
  const [search, setSearch] = useState('')
  const nameMatches = useNameMatch()
  // While the picker is closed, no names are matched and no rows are built, however many agents
  // there are. Spaces around the search text are ignored.
  const shown = open ? agents.filter(({ name }) => nameMatches(name, search.trim())) : noAgents
  // While userId is undefined, agents with an owner are listed under the others.
  const isMine = ({ owner_id }: Agent) => owner_id === userId
  // The two filters are opposites, so an agent is in exactly one section, and the order within a
  // section is that of the prop. For the user ana, agents owned by jonas, ana and jonas give one
  // own agent, then two others. An empty section is left out with its label.
  const sections = [
    { label: t(($) => $.window.my_agents), members: shown.filter(isMine) },
    { label: t(($) => $.window.others), members: shown.filter((agent) => !isMine(agent)) },
  ]
  return (
    <PropertyPicker
      open={open}
      onOpenChange={setOpen}
      side={side}
      align={align}
      width="w-64"
      searchable
      searchPlaceholder={t(($) => $.window.agent_filter_placeholder)}
      onSearchChange={setSearch}
      {...trigger}
    >
      {shown.length === 0 && <PickerEmpty />}
      {sections.map(
        ({ label, members }) =>
          members.length > 0 && (
            <PickerSection key={label} label={label}>
              <LongList entries={members}>
                {(agent) => (
                  <AgentPickerItem
                    key={agent.id}
                    agent={agent}
                    isCurrent={agent.id === currentAgentId}
                    onSelect={(chosen) => {
                      // The parent is told first, and then the picker closes itself.
                      onSelect(chosen)
                      setOpen(false)
                    }}
                  />
                )}
              </LongList>
            </PickerSection>
          ),
      )}
    </PropertyPicker>
  )
}

/*
 * Shows a collapsible, counted section of agents that is cut to a preview until the user expands
 * it. Collapsing is controlled by the caller, while the expansion is local state and is lost on
 * unmount.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import { useId, useState, type ReactNode } from 'react'
import { PanelCount, PanelList } from '../../../layout/list-column/panel-link.tsx'
import { PANEL_ROW_CLASS, panelRowStateClass } from '../../../layout/list-column/panel-row.ts'
import { PanelSection } from '../../../layout/list-column/panel-section.tsx'

const AGENT_PREVIEW_LIMIT = 5

/**
 * Generic, so that entries can carry more than the agent, such as its task, and reach
 * `renderAgent` with their full type.
 */
interface AgentStatusSectionProps<Entry extends { agent: Agent }> {
  label: string
  agents: readonly Entry[]
  collapsed: boolean
  onCollapsedChange: (collapsed: boolean) => void
  countClassName?: string
  /**
   * Called directly from `map`, so the element it returns needs its own key.
   */
  renderAgent: (entry: Entry) => ReactNode
}

/** A group of agents with the same status. Shows the first few, and the others after a click. */
export function AgentStatusSection<Entry extends { agent: Agent }>({
  label,
  agents,
  collapsed,
  onCollapsedChange,
  countClassName = '',
  renderAgent,
}: AgentStatusSectionProps<Entry>) {
  const { t } = useT('layout')
  const listId = useId()
  const [isExpanded, setExpanded] = useState(false)
  // Doesn't depend on `isExpanded`, so the button remains to shorten the list again. With 7 agents
  // it is 2. With 5 it is 0 and with 3 it is -2, and neither shows a button.
  const hidden = agents.length - AGENT_PREVIEW_LIMIT
  return (
    <PanelSection
      label={label}
      action={<PanelCount value={agents.length} className={countClassName} />}
      collapsed={collapsed}
      onCollapsedChange={onCollapsedChange}
    >
      <PanelList id={listId}>{(isExpanded ? agents : agents.slice(0, AGENT_PREVIEW_LIMIT)).map(renderAgent)}</PanelList>
      {hidden > 0 && (
        <button
          type="button"
          aria-expanded={isExpanded}
          aria-controls={listId}
          className={cn(PANEL_ROW_CLASS, panelRowStateClass(false), 'pl-11.5 text-caption')}
          onClick={() => setExpanded(!isExpanded)}
        >
          {isExpanded
            ? t(($) => $.panels.team.show_fewer_agents)
            : t(($) => $.panels.team.show_more_agents, { count: hidden })}
        </button>
      )}
    </PanelSection>
  )
}

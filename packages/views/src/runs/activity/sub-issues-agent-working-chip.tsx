/*
 * Shows a small chip with avatars and a count while agents work below a parent issue, and lists
 * them on hover. One query supplies the working agents, `useWorkingExecutionUnits` groups them
 * into units, and the same units feed the avatars, the count and the hover card.
 */
import { workspaceWorkingAgentsOptions } from '@quorvel/core/issues/queries/agent-work.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { WorkingAgent } from '@quorvel/core/types/task.ts'
import { HoverCard, HoverCardContent, HoverCardTrigger } from '@quorvel/ui/components/hover-card.tsx'
import { ShimmerText } from '@quorvel/ui/components/shimmer-text.tsx'
import { useQuery } from '@tanstack/react-query'
import { memo } from 'react'
import { AgentAvatarStack } from './agent-avatar-stack.tsx'
import { useWorkingExecutionUnits } from './use-execution-units.ts'
import { WorkingAgentsHoverContent } from './working-agents-hover-content.tsx'

/**
 * One shared array, so that the fallback keeps its identity between renders. A new `[]` each time
 * would invalidate the memo in `useWorkingExecutionUnits`.
 */
const nobody: WorkingAgent[] = []

/** Number of agents and squads that work on the sub-issues. Hidden if there are none. */
export const SubIssuesAgentWorkingChip = memo(function SubIssuesAgentWorkingChip({
  parentIssueId,
}: {
  parentIssueId: string
}) {
  const { t } = useT('issues')
  const ws = useWorkspaceId()
  // Without data, as during the first load, the fallback applies and the chip stays hidden.
  const { data: agents = nobody } = useQuery(workspaceWorkingAgentsOptions(ws, 'issue', null, parentIssueId))
  // `agents` is always an array here. The `?? []` covers the undefined that the hook's return type
  // allows.
  const units = useWorkingExecutionUnits(agents) ?? []
  // Comes after the last hook, so that the hooks also run while the chip is hidden.
  if (agents.length === 0) return null
  return (
    <HoverCard>
      <HoverCardTrigger
        render={<span className="inline-flex h-6 items-center gap-1.5 rounded-full px-1 text-caption" />}
      >
        <AgentAvatarStack actors={units} size="xs" />
        <ShimmerText>{t(($) => $.agent_activity.chip_agents_working, { count: units.length })}</ShimmerText>
      </HoverCardTrigger>
      <HoverCardContent align="start" className="w-72">
        <WorkingAgentsHoverContent agents={agents} units={units} />
      </HoverCardContent>
    </HoverCard>
  )
})

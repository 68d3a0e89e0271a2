import { useT } from '@quorvel/core/lib/use-t.ts'
import { AgentAvatarStack } from '../../runs/activity/agent-avatar-stack.tsx'
import type { IssueAgentState } from './use-issue-agent-state.ts'

/** Badge with the agents that work on a row's issue. */
export function IssueAgentBadge({ agents }: { agents: IssueAgentState }) {
  const { t } = useT('issues')
  const { running, actors, agentIds } = agents
  return (
    <>
      <AgentAvatarStack
        {...(actors.length > 0 ? { actors } : { agentIds })}
        size="xs"
        max={2}
        opacity={running ? 'full' : 'half'}
      />
      <span className="sr-only">
        {running ? t(($) => $.agent_activity.status_running) : t(($) => $.agent_activity.status_queued)}
      </span>
    </>
  )
}

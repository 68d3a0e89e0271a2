import { useIssue } from '@quorvel/core/issues/refs/use-issue.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import type { Squad } from '@quorvel/core/types/agent.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import { ActorMark } from '../../../actors/actor-mark.tsx'
import { PanelLink } from '../../../layout/list-column/panel-link.tsx'
import { AgentPanelLink, type AgentPanelLinkProps } from './agent-panel-link.tsx'

interface WorkingAgentRowProps extends Omit<AgentPanelLinkProps, 'description' | 'currentIssue'> {
  wsId: string
  /** The agent's current run. */
  task: AgentTask | undefined
}

export function WorkingAgentRow({ wsId, task, ...agent }: WorkingAgentRowProps) {
  const { t } = useT('layout')
  const issue = useIssue(wsId, task?.issue_id ?? '')
  const count = agent.detail?.runningCount ?? 0
  return (
    <AgentPanelLink
      {...agent}
      description={
        issue && count <= 1 ? `${issue.identifier} ${issue.title}` : t(($) => $.panels.team.running_tasks, { count })
      }
      currentIssue={count === 1 ? issue : undefined}
    />
  )
}

interface WorkingSquadRowProps {
  wsId: string
  squad: Squad
  tasks: readonly AgentTask[]
  agentNameById: ReadonlyMap<string, string>
  active: boolean
}

export function WorkingSquadRow({ wsId, squad, tasks, agentNameById, active }: WorkingSquadRowProps) {
  const { t } = useT('layout')
  const locale = useLocale()
  const paths = useWorkspacePaths()
  const issue = useIssue(wsId, (tasks.length === 1 && tasks[0]?.issue_id) || '')
  const names = [...new Set(tasks.map(({ agent_id }) => agentNameById.get(agent_id)))].filter(
    (name) => name !== undefined,
  )
  const describe = () => {
    if (issue) return names.length === 1 ? `${issue.identifier} · ${names[0]}` : `${issue.identifier} ${issue.title}`
    const count = t(($) => $.panels.team.running_tasks, { count: tasks.length })
    return names.length > 0 ? `${count} · ${names.join(/^(zh|ja)/.test(locale) ? '、' : ', ')}` : count
  }
  return (
    <PanelLink
      href={paths.squadDetail(squad.id)}
      label={squad.name}
      active={active}
      icon={
        <span className="relative flex-none">
          <ActorMark actorType="squad" actorId={squad.id} size="md" />
          <span className="absolute right-0 bottom-0 size-1.5 rounded-full bg-brand ring-1 ring-sidebar" />
        </span>
      }
      description={describe()}
    />
  )
}

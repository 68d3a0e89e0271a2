/*
 * Lets the user ask an agent to start an environment by posting a comment that mentions it. `ask`
 * records the comment's id, and `preparingRun` later finds the active run that this comment
 * triggered. The ids live in a module map and in component state: the map outlasts the component,
 * and the state makes React render. While a request is open, changes in the run's status refresh
 * the environments.
 */
import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { agentListOptions } from '@quorvel/core/agents/agent-list.ts'
import { isEndedTaskStatus } from '@quorvel/core/agents/latest-run.ts'
import { refresh } from '@quorvel/core/cache/entries.ts'
import { issueKeys } from '@quorvel/core/issues/keys.ts'
import { useCreateComment } from '@quorvel/core/issues/mutations/comments.ts'
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import { escapeMarkdownLabel } from '@quorvel/ui/markdown/escapes.ts'
import { useQuery, useQueryClient } from '@tanstack/react-query'
import { useEffect, useState } from 'react'
import { toast } from 'sonner'

/** Comments that asked an agent for an environment, by issue. Module state, so that a request survives leaving the issue. */
const requestedStartComments = new Map<string, ReadonlySet<string>>()

/** The active run that answers a request. */
export const preparingRun = (
  runs: readonly AgentTask[],
  requestedComments: ReadonlySet<string>,
): AgentTask | undefined =>
  runs.findLast(
    ({ trigger_comment_id: id, status }) => id !== undefined && requestedComments.has(id) && !isEndedTaskStatus(status),
  )

/** The agent to ask: the assignee, else the last agent that worked on the issue. */
function startAgent(
  active: readonly Agent[],
  runs: readonly AgentTask[],
  assigneeType: string | null | undefined,
  assigneeId: string | null | undefined,
): Agent | undefined {
  const find = (id: string | null | undefined) => active.find((agent) => agent.id === id)
  // `active` has no archived agents, so an archived assignee isn't found and the runs decide.
  const assigned = assigneeType === 'agent' ? find(assigneeId) : undefined
  if (assigned) return assigned
  const newestFirst = runs.toSorted((one, other) => Date.parse(other.created_at) - Date.parse(one.created_at))
  // Skips runs whose agent is no longer active. If A ran at 9:00 and B at 10:00, but B is
  // archived, the result is A.
  return find(newestFirst.find(({ agent_id }) => find(agent_id))?.agent_id)
}

interface EnvironmentRequestsOptions {
  issueId: string
  runs: readonly AgentTask[]
  assigneeType: string | null | undefined
  assigneeId: string | null | undefined
}

/** Asks an agent for an environment, and returns the run that is preparing it. */
export function useEnvironmentRequests({ issueId, runs, assigneeType, assigneeId }: EnvironmentRequestsOptions) {
  const { t } = useT('issues')
  const failureText = useFailureText()
  const cache = useQueryClient()
  const ws = useWorkspaceId()
  const { getActorName } = useActorName()
  const { data: agents = [] } = useQuery(agentListOptions(ws))
  const createComment = useCreateComment(issueId)
  // Starts from the map, so that a run requested before leaving the issue is recognised on return.
  const [requested, setRequested] = useState(() => requestedStartComments.get(issueId) ?? new Set<string>())
  const [postingTo, setPostingTo] = useState<Agent>()

  const ask = async (agent: Agent): Promise<void> => {
    // The name is escaped because it stands inside a Markdown link label, where brackets could
    // break the mention.
    const mention = `[@${escapeMarkdownLabel(agent.name)}](mention://agent/${agent.id})`
    setPostingTo(agent)
    try {
      const { id } = await createComment.mutateAsync({
        content: `${mention} ${t(($) => $.environments.start_menu.agent_instruction)}`,
      })
      // Built from the map rather than from `requested`, which may be stale after the await if two
      // requests overlap. The new set also changes the state's identity, without which React would
      // skip the render.
      const next = new Set(requestedStartComments.get(issueId)).add(id)
      requestedStartComments.set(issueId, next)
      setRequested(next)
      // Fetches the run that the new comment triggers, so that `preparingRun` can find it.
      refresh(cache, issueKeys.tasks(issueId))
    } catch (error) {
      toast.error(
        t(($) => $.environments.start_menu.ask_failed),
        { description: failureText(error) },
      )
    } finally {
      setPostingTo(undefined)
    }
  }
  const run = preparingRun(runs, requested)
  // An ended run is no longer found, so this returns to undefined at the end. That change triggers
  // the last refresh, which picks up an environment started shortly before.
  const runState = run?.status
  useEffect(() => {
    // There is no event for environments, and a run starts one shortly before it ends.
    if (requested.size > 0 && runState !== 'queued') refresh(cache, issueKeys.environments(ws, issueId))
  }, [runState, requested, cache, ws, issueId])
  const agentChoices = agents.filter(({ archived_at }) => !archived_at)
  return {
    agent: startAgent(agentChoices, runs, assigneeType, assigneeId),
    agentChoices,
    ask,
    /** The run that answers the request, until it ends. */
    run,
    isPosting: postingTo !== undefined,
    preparingAgent: run
      ? { id: run.agent_id, name: getActorName('agent', run.agent_id) }
      : postingTo && { id: postingTo.id, name: postingTo.name },
  }
}

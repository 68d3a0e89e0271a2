import { cacheAgentResponse } from '@quorvel/core/agents/agent-list.ts'
import type { AgentDraft } from '@quorvel/core/agents/builder/agent-draft.ts'
import { buildCreateAgentRequest } from '@quorvel/core/agents/builder/create-agent-request.ts'
import { hasStatus } from '@quorvel/core/api/api-error.ts'
import { api } from '@quorvel/core/api/client.ts'
import { createListed } from '@quorvel/core/api/create-listed.ts'
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { refresh } from '@quorvel/core/cache/entries.ts'
import { refreshAndWait } from '@quorvel/core/cache/refresh-and-wait.ts'
import { useConfigStore } from '@quorvel/core/config/config-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import { workspaceKeys } from '@quorvel/core/workspace/keys.ts'
import { useQueryClient } from '@tanstack/react-query'
import { useState } from 'react'
import { toast } from 'sonner'
import { useNavigationActions } from '../../../navigation/navigation-context.tsx'
import { withSquadParam } from '../create-path.ts'

interface CreateAgentSubmitOptions {
  draft: AgentDraft
  runtimeId: string | undefined
  runtimeProvider: string | undefined
  squadId: string | null
  /** The id of the template from which the agent is created. */
  template?: string
  duplicateSource?: Agent | undefined
  /** Called with the new agent. The page navigates away only after the returned promise has resolved. */
  onCreated?: (agent: Agent) => unknown
}

interface CreateErrors {
  nameError: string | null
  formError: string | null
}
const noErrors: CreateErrors = { nameError: null, formError: null }

/**
 * Returns the texts for a failed creation. A name conflict is shown at the name field, and any other error for the
 * whole form.
 */
export const classifyAgentCreateError = (
  error: unknown,
  failureMessage: string,
  conflictMessage: string,
): CreateErrors =>
  hasStatus(error, 409)
    ? { nameError: conflictMessage, formError: null }
    : { nameError: null, formError: failureMessage }

/** Returns a function that creates an agent from the draft, adds it to the squad, and opens the last step. */
export function useCreateAgentSubmit(options: CreateAgentSubmitOptions) {
  const { t } = useT('agents')
  const failureText = useFailureText()
  const client = useQueryClient()
  const ws = useWorkspaceId()
  const paths = useWorkspacePaths()
  const { replace, isPageOpen } = useNavigationActions()
  const hasStarters = useConfigStore((state) => state.agentConversationStartersSupported)
  // Stays true after a success, until the next page has replaced this one.
  const [creating, setCreating] = useState(false)
  const [{ nameError, formError }, setErrors] = useState(noErrors)

  /**
   * Adds the new agent to the squad. Errors are only shown as a warning, because the agent already exists and must not
   * be created again.
   */
  async function joinSquad(squadId: string, agent: Agent, draft: AgentDraft) {
    try {
      const member = { member_type: 'agent', member_id: agent.id } as const
      await api.addSquadMember(squadId, member)
      await refreshAndWait(client, [workspaceKeys.squad(ws, squadId)])
    } catch (error) {
      toast.warning(
        t(($) => $.create_dialog.squad_join_failed_toast, {
          name: agent.name || draft.name.trim(),
          error: failureText(error, 'unknown error'),
        }),
      )
    }
  }

  async function submit(): Promise<void> {
    const { draft, runtimeId, runtimeProvider, squadId, template, duplicateSource, onCreated } = options
    if (!runtimeId || creating) return
    setCreating(true)
    setErrors(noErrors)
    try {
      const request = buildCreateAgentRequest({
        draft: hasStarters ? draft : { ...draft, conversationStarters: [] },
        runtimeId,
        ...(runtimeProvider && { runtimeProvider }),
        ...(template !== undefined && { template }),
        ...(duplicateSource && { duplicateSource }),
      })
      const agent = await createListed('createAgent', [{ ...request }], (here) => here.listAgents({ workspace_id: ws }))
      if (!agent.id) throw new Error(t(($) => $.creation_studio.create_failed))
      if (squadId) await joinSquad(squadId, agent, draft)
      await onCreated?.(agent)
      cacheAgentResponse(client, ws, agent)
      refresh(client, workspaceKeys.agents(ws))
      replace(
        withSquadParam(paths.newAgentDone(agent.id), squadId),
        t(($) => $.creation_studio.done.title, { name: agent.name || draft.name.trim() }),
      )
    } catch (error) {
      const message = failureText(
        error,
        t(($) => $.creation_studio.create_failed),
      )
      const errors = classifyAgentCreateError(
        error,
        message,
        t(($) => $.creation_studio.name_conflict),
      )
      setCreating(false)
      setErrors(errors)
      if (!isPageOpen()) toast.error(errors.nameError ?? errors.formError)
    }
  }

  return {
    create: submit,
    creating,
    nameError,
    formError,
    clearNameError: () => setErrors((held) => ({ ...held, nameError: null })),
  }
}

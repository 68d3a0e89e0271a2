/*
 * Connects the agent builder's chat session to the URL and to the frame around it. The session id
 * comes from the route, the squad and a fallback runtime from the query string, and all of them
 * are passed down to the workspace. In return, the workspace reports a runtime label, which is
 * kept here because the chip showing it sits in the frame above.
 */
import { agentBuilderSessionOptions } from '@quorvel/core/agents/builder/builder-sessions.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { useNavigation } from '../../../navigation/navigation-context.tsx'
import { withSquadParam } from '../create-path.ts'
import { AgentCreateShell } from '../shell/agent-create-shell.tsx'
import { BuilderWorkspace } from './builder-workspace.tsx'

/** The page on which a new agent is described in a chat. The chat is kept when the user leaves the page. */
export function AiBuilderSessionPage({ sessionId }: { sessionId: string }) {
  const { t } = useT('agents')
  const ws = useWorkspaceId()
  const paths = useWorkspacePaths()
  const { push, replace, searchParams } = useNavigation()
  // Null outside a squad. It decides the title, where closing leads, and what is carried over
  // after a discard.
  const squadId = searchParams.get('squad')
  const session = useQuery(agentBuilderSessionOptions(ws, sessionId))
  const [runtimeLabel, setRuntimeLabel] = useState<string>()
  // The key remounts the workspace for another session, so no local state leaks between chats. An
  // error is passed on only without data, so a failed refetch does not displace a loaded session.
  // Discarding replaces the history entry, so that going back does not reopen the discarded
  // session.
  return (
    <AgentCreateShell
      fitVisualViewport
      title={squadId ? t(($) => $.creation_studio.squad_title) : t(($) => $.creation_studio.title)}
      step={t(($) => $.creation_studio.step_ai)}
      chips={
        <>
          <Badge variant="secondary">{t(($) => $.creation_studio.modes.ai.title)}</Badge>
          {runtimeLabel && <Badge variant="secondary">{runtimeLabel}</Badge>}
        </>
      }
      onClose={() => push(squadId ? paths.squadDetail(squadId) : paths.agents())}
    >
      <BuilderWorkspace
        key={sessionId}
        sessionId={sessionId}
        squadId={squadId}
        session={session.data}
        sessionError={session.data === undefined ? session.error : null}
        onRetrySession={() => void session.refetch()}
        fallbackRuntimeId={searchParams.get('runtime') ?? ''}
        onDiscarded={() => replace(withSquadParam(paths.newAgent(), squadId))}
        onRuntimeLabel={setRuntimeLabel}
      />
    </AgentCreateShell>
  )
}

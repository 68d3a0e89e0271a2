/*
 * Keeps one shared list of context words in step with three workspace queries. Whenever a query
 * result changes, the effect replaces the whole list, and unmounting empties it. Because the list
 * is shared, a second mounted instance would overwrite the words of the first.
 */
import { agentListOptions } from '@quorvel/core/agents/agent-list.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { projectListOptions } from '@quorvel/core/projects/project-list.ts'
import { setVoiceContextWords } from '@quorvel/core/voice/transcript-text.ts'
import { memberListOptions } from '@quorvel/core/workspace/members.ts'
import { useQuery } from '@tanstack/react-query'
import { useEffect } from 'react'

/** Gives the workspace's agents, members and projects to speech recognition as expected words. Renders nothing. */
export function VoiceWorkspaceWords() {
  const ws = useWorkspaceId()
  const { data: agents } = useQuery(agentListOptions(ws))
  const { data: members } = useQuery(memberListOptions(ws))
  const { data: projects } = useQuery(projectListOptions(ws))
  useEffect(() => {
    // A query without data counts as empty, so names that have loaded are used before the others
    // arrive. Archived agents are left out.
    setVoiceContextWords([
      ...(agents ?? []).filter(({ archived_at }) => !archived_at).map(({ name }) => name),
      ...(members ?? []).map(({ name }) => name),
      ...(projects?.projects ?? []).map(({ title }) => title),
    ])
    // Also runs before each rerun of the effect, so words of the previous workspace don't linger.
    return () => setVoiceContextWords([])
  }, [agents, members, projects])
  return null
}

import { queryOptions, type QueryClient } from '@tanstack/react-query'
import { api } from '../../api/client.ts'
import type { AgentBuilderSession } from '../../api/endpoints/agent-builder.ts'
import { writeEntry } from '../../cache/entries.ts'
import { withoutEvents } from '../../cache/without-events.ts'
import { agentBuilderSessionKeys } from '../keys.ts'
import type { StoredAgentDraft } from './stored-agent-draft.ts'

/** The last save of each conversation's draft while its request is running. */
const saves = new Map<string, Promise<void>>()

const untilSettled = (save: Promise<void>) => save.catch(() => {})

async function readSessions(): Promise<AgentBuilderSession[]> {
  const here = api.here()
  // A response from before a running save would contain the previous draft.
  await Promise.all(Array.from(saves.values(), untilSettled))
  return await here.listAgentBuilderSessions()
}

/** Unfinished conversations with the assistant that creates agents. The chat lists don't contain them. */
export const agentBuilderSessionListOptions = (ws: string) =>
  queryOptions({
    queryKey: agentBuilderSessionKeys.list(ws),
    queryFn: readSessions,
    enabled: ws !== '',
    ...withoutEvents,
  })

/** One builder conversation, refetched each time its page opens. Null if the server doesn't list it. */
export const agentBuilderSessionOptions = (ws: string, sessionId: string) =>
  queryOptions({
    queryKey: agentBuilderSessionKeys.one(ws, sessionId),
    queryFn: async () => (await readSessions()).find(({ session_id }) => session_id === sessionId) ?? null,
    enabled: ws !== '' && sessionId !== '',
    gcTime: 0,
  })

/** Saves of one conversation are sent one after the other, so that an older draft never lands on a newer one. */
export function saveBuilderDraft(
  client: QueryClient,
  ws: string,
  sessionId: string,
  draft: StoredAgentDraft,
): Promise<void> {
  const withDraft = (session: AgentBuilderSession) =>
    session.session_id === sessionId ? { ...session, draft: { ...draft } } : session
  writeEntry<AgentBuilderSession[]>(client, agentBuilderSessionKeys.list(ws), (held) => held?.map(withDraft))
  // If another tab has the conversation open, this entry stays in the cache, and the next page that opens the conversation starts from it.
  writeEntry<AgentBuilderSession | null>(
    client,
    agentBuilderSessionKeys.one(ws, sessionId),
    (held) => held && withDraft(held),
  )
  const before = saves.get(sessionId)
  const here = api.here()
  const send = async () => {
    await here.saveAgentBuilderDraft(sessionId, draft)
  }
  const save = before ? untilSettled(before).then(send) : send()
  saves.set(sessionId, save)
  const forget = () => {
    if (saves.get(sessionId) === save) saves.delete(sessionId)
  }
  save.then(forget, forget)
  return save
}

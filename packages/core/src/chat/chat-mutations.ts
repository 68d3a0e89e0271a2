/*
 * Provides the hooks that change chats, pinned agents and wakeups on the server. Most of them
 * write the expected result into the query cache first: `onMutate` begins an entry write and
 * returns its handle, `onError` undoes it, and `onSettled` ends it in either case. Three shared
 * hooks carry this sequence for sessions, pinned agents and wakeups, and the exported hooks supply
 * the request and the change. Creating a chat, marking many as read and requesting suggestions
 * follow their own course, because they have no result to show in advance, can fail in part, or
 * are answered later.
 */
import { useQueryClient, type QueryClient } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import { createListed } from '../api/create-listed.ts'
import type { ChatWakeupTiming } from '../api/endpoints/chat.ts'
import { refresh, writeEntry } from '../cache/entries.ts'
import { beginEntryWrite, type EntryWrite } from '../cache/entry-write.ts'
import { createLogger } from '../logger.ts'
import { useWorkspaceMutation } from '../platform/use-workspace-mutation.ts'
import { useWorkspaceId } from '../platform/workspace-identity.ts'
import type { ChatSession, ChatWakeup, PinnedChatAgent } from '../types/chat.ts'
import { QUICK_ACTIONS_PENDING_TIMEOUT_MS, type QuickActionsPending } from './cache/appliers.ts'
import { sortChatSessions } from './chat-sessions.ts'
import { chatKeys } from './keys.ts'

const logger = createLogger('chat-mutations')

type SessionFields = Partial<ChatSession>
/**
 * Both fields are written together, so that the flag and the count cannot contradict each other.
 */
const READ: SessionFields = { has_unread: false, unread_count: 0 }

/** Updates cached sessions before the server responds. If `fields` is null, removes them instead. */
const beginSessionsWrite = (
  cache: QueryClient,
  ws: string,
  sessionIds: readonly string[],
  fields: SessionFields | null,
): EntryWrite =>
  beginEntryWrite<ChatSession[]>(
    cache,
    chatKeys.sessions(ws),
    (sessions) =>
      sessions &&
      sortChatSessions(
        sessions.flatMap((session) => {
          // `flatMap` can both change and remove here: a returned session stays, an empty array
          // leaves nothing. With sessions `a` and `b`, the id `b` and null as `fields`, only `a`
          // remains. The result is sorted again because a pin or a new status can move a chat. A
          // list that isn't cached stays undefined.
          if (!sessionIds.includes(session.id)) return session
          return fields ? { ...session, ...fields } : []
        }),
      ),
  )

/**
 * What sets one session write apart from another. The variables may be a bare id or an object, so
 * everything is derived from them by functions.
 */
interface SessionWriteKind<Variables> {
  /** The prefix of log messages. */
  name: string
  send: (variables: Variables) => Promise<unknown>
  sessionId: (variables: Variables) => string
  /**
   * Called when the mutation starts, so a timestamp in it is that of the action, not of the
   * render. Null removes the session from the list.
   */
  fields: (variables: Variables) => SessionFields | null
  /** Details for the log. Must not contain titles. */
  details?: (variables: Variables) => object
}

/** An optimistic write of one session, rolled back if it fails. */
function useSessionWrite<Variables>({ name, send, sessionId, fields, details }: SessionWriteKind<Variables>) {
  const cache = useQueryClient()
  const ws = useWorkspaceId()
  return useWorkspaceMutation<unknown, Error, Variables, EntryWrite>({
    mutationFn: send,
    onMutate(variables) {
      logger.info(`${name}.start`, { sessionId: sessionId(variables), ...details?.(variables) })
      const write = beginSessionsWrite(cache, ws, [sessionId(variables)], fields(variables))
      logger.debug(`${name}.optimistic`, { sessionId: sessionId(variables) })
      // React Query hands this handle to `onError` and `onSettled` as their last argument used
      // here.
      return write
    },
    onError(err, variables, write) {
      logger.error(`${name}.error.rollback`, { sessionId: sessionId(variables), err })
      // There is no handle if `onMutate` itself threw, hence the optional call.
      write?.undo()
    },
    onSettled(_answer, _error, variables, write) {
      logger.debug(`${name}.settled`, { sessionId: sessionId(variables) })
      // Also runs after a failure, when `undo` has already been called.
      write?.end()
    },
  })
}

/**
 * Not optimistic: the session's id comes from the server, so the list is reloaded instead.
 */
export function useCreateChatSession() {
  const cache = useQueryClient()
  const ws = useWorkspaceId()
  return useWorkspaceMutation({
    mutationFn(data: { agent_id: string; project_id?: string | null; title?: string }) {
      const { agent_id, project_id, title = '' } = data
      // Only the length of the title is logged, never its text. The default above exists for this,
      // while the request gets `data` unchanged.
      logger.info('createChatSession.start', { agent_id, project_id, titleLength: title.length })
      // The listing leaves out chats that already have a message, because a chat that was just
      // created has none.
      return createListed('createChatSession', [data], async (here) =>
        (await here.listChatSessions()).filter(({ last_message }) => !last_message),
      )
    },
    onSuccess: ({ id, agent_id }) => logger.info('createChatSession.success', { sessionId: id, agentId: agent_id }),
    onError: (error) => logger.error('createChatSession.error', error),
    // Reloads after an error too, so the list then shows what the server really holds.
    onSettled: () => refresh(cache, chatKeys.sessions(ws)),
  })
}

/** The variable is the session's id. */
export const useMarkChatSessionRead = () =>
  useSessionWrite<string>({
    name: 'markChatSessionRead',
    send: (id) => api.markChatSessionRead(id),
    sessionId: (id) => id,
    fields: () => READ,
  })

/** Some sessions could not be marked as read. The others were. */
class MarkChatSessionsReadError extends Error {
  override name = 'MarkChatSessionsReadError'
  /**
   * `onError` restores exactly these sessions, so they must be the ids as they were passed in.
   */
  readonly failedIds: readonly string[]
  readonly attempted: number
  constructor(failedIds: readonly string[], attempted: number) {
    // With one failure among three chats this reads "1 of 3 chats could not be marked as read".
    super(`${failedIds.length} of ${attempted} chats could not be marked as read`)
    this.failedIds = failedIds
    this.attempted = attempted
  }
}

/** The variable is a list of session ids. Sessions that were marked stay so if others fail. */
export function useMarkAllChatSessionsRead() {
  const cache = useQueryClient()
  const ws = useWorkspaceId()
  const key = chatKeys.sessions(ws)
  return useWorkspaceMutation({
    async mutationFn(ids: readonly string[]) {
      logger.info('markAllChatSessionsRead.start', { count: ids.length })
      // `allSettled` waits for every request and does not reject, so one refusal cannot hide how
      // the others ended. The answers keep the order of `ids`, which lets the next line match them
      // by index. An empty list sends nothing and succeeds.
      const answers = await Promise.allSettled(ids.map((id) => api.markChatSessionRead(id)))
      const failedIds = ids.filter((_id, index) => answers[index]?.status === 'rejected')
      if (failedIds.length > 0) throw new MarkChatSessionsReadError(failedIds, ids.length)
    },
    onMutate(ids) {
      // Must be read before the write below, which overwrites the unread counts that a failure
      // needs.
      const before = cache.getQueryData<ChatSession[]>(key)
      // Only `end` is kept. `undo` would take back the whole write, including the chats that the
      // server has marked.
      return { before, end: beginSessionsWrite(cache, ws, ids, READ).end }
    },
    onError(err, ids, write) {
      logger.error('markAllChatSessionsRead.error.rollback', { err })
      // Any other error says nothing about single chats, so all of them are restored.
      const failedIds = err instanceof MarkChatSessionsReadError ? err.failedIds : ids
      // Maps each failed id to its session from before the write. Without a cached list the map is
      // empty and nothing is restored.
      const failed = new Map(write?.before?.filter(({ id }) => failedIds.includes(id)).map((one) => [one.id, one]))
      writeEntry<ChatSession[]>(cache, key, (sessions) =>
        sessions?.map((session) => {
          // A chat that did not fail falls back to its own current values. Only the two unread
          // fields are copied from the old session, so that a title changed in the meantime
          // survives. With counts 1, 2, 3 and a refusal of the second, the list goes from 0, 0, 0
          // to 0, 2, 0.
          const { has_unread, unread_count } = failed.get(session.id) ?? session
          return { ...session, has_unread, unread_count }
        }),
      )
    },
    onSettled: (_answer, _error, _ids, write) => write?.end(),
  })
}

/** Renames a chat. */
export const useUpdateChatSession = () =>
  useSessionWrite<{ sessionId: string; title: string }>({
    name: 'updateChatSession',
    send: ({ sessionId, title }) => api.updateChatSession(sessionId, { title }),
    sessionId: ({ sessionId }) => sessionId,
    fields: ({ title }) => ({ title }),
    // Replaces the title by its length, as the rule for `details` demands.
    details: ({ title }) => ({ titleLength: title.length }),
  })

/**
 * A null project is sent and cached as null, not left out, so it overwrites the previous one.
 */
export const useSetChatSessionProject = () =>
  useSessionWrite<{ sessionId: string; projectId: string | null }>({
    name: 'setChatSessionProject',
    send: ({ sessionId, projectId }) => api.updateChatSession(sessionId, { project_id: projectId }),
    sessionId: ({ sessionId }) => sessionId,
    fields: ({ projectId }) => ({ project_id: projectId }),
    details: (variables) => variables,
  })

/**
 * The new value also moves the chat at once, since pinned chats are sorted before the others.
 */
export const useSetChatSessionPinned = () =>
  useSessionWrite<{ sessionId: string; pinned: boolean }>({
    name: 'setChatSessionPinned',
    send: ({ sessionId, pinned }) => api.setChatSessionPinned(sessionId, pinned),
    sessionId: ({ sessionId }) => sessionId,
    fields: ({ pinned }) => ({ pinned }),
    details: (variables) => variables,
  })

export const useSetChatSessionArchived = () =>
  useSessionWrite<{ sessionId: string; archived: boolean }>({
    name: 'setChatSessionArchived',
    send: ({ sessionId, archived }) => api.setChatSessionArchived(sessionId, archived),
    sessionId: ({ sessionId }) => sessionId,
    // `updated_at` has to change along with the status, because archived chats are sorted by it.
    // For a chat that is made active again it counts only if there are no messages. Spreading
    // `false` adds nothing, so leaving the archive does not touch the unread fields.
    fields: ({ archived }) => ({
      status: archived ? 'archived' : 'active',
      updated_at: new Date().toISOString(),
      ...(archived && READ),
    }),
    details: (variables) => variables,
  })

/** The variable is the session's id. The caller must select another chat if this one is open. */
export const useDeleteChatSession = () =>
  useSessionWrite<string>({
    name: 'deleteChatSession',
    send: (id) => api.deleteChatSession(id),
    sessionId: (id) => id,
    // Null takes the chat out of the cached list at once. A refusal brings it back through `undo`.
    fields: () => null,
  })

/** Requests new suggestions below a reply. They arrive as an event, which also clears the pending marker. */
export function useRegenerateChatQuickActions() {
  const cache = useQueryClient()
  const write = (sessionId: string, marker: QuickActionsPending | null) =>
    writeEntry(cache, chatKeys.quickActionsPending(sessionId), marker)
  return useWorkspaceMutation({
    mutationFn: ({ sessionId, messageId }: { sessionId: string; messageId: string }) =>
      api.regenerateChatQuickActions(sessionId, messageId),
    onMutate({ sessionId, messageId }) {
      // Read before the new marker replaces it, so that a refused request can restore the marker
      // of an earlier one.
      const before = cache.getQueryData<QuickActionsPending | null>(chatKeys.quickActionsPending(sessionId))
      const expires_at = Date.now() + QUICK_ACTIONS_PENDING_TIMEOUT_MS
      write(sessionId, { message_id: messageId, task_id: '', expires_at })
      // Null stands for "no marker". React Query ignores a write of undefined, so undefined could
      // not clear the new marker later.
      return before ?? null
    },
    // There is no `onSettled` beside this, because the marker has to outlast a successful request.
    onError(error, { sessionId }, before) {
      logger.error('regenerateChatQuickActions.error', { error })
      write(sessionId, before ?? null)
    },
  })
}

/** Adds an agent to the quick-agent bar, which is updated optimistically. The variable is the agent's id. */
export const usePinChatAgent = () =>
  usePinnedAgentsWrite(
    'pinChatAgent',
    (agentId) => api.pinChatAgent(agentId),
    (pins = [], agent_id) => {
      // The same array is returned for an agent that is already pinned, which avoids a second
      // entry. The request is sent all the same.
      if (pins.some((pin) => pin.agent_id === agent_id)) return pins
      // Takes the highest position plus one, not the length, since removed pins leave gaps:
      // positions 1 and 4 give 5. The 0 covers an empty list, for which `Math.max` would return
      // -Infinity; the first pin gets 1.
      return [...pins, { agent_id, position: Math.max(0, ...pins.map(({ position }) => position)) + 1 }]
    },
  )
/** Removes an agent from the quick-agent bar, which is updated optimistically. The variable is the agent's id. */
export const useUnpinChatAgent = () =>
  usePinnedAgentsWrite(
    'unpinChatAgent',
    (agentId) => api.unpinChatAgent(agentId),
    (pins, agentId) => pins?.filter(({ agent_id }) => agent_id !== agentId),
  )

/**
 * The counterpart of `useSessionWrite` for the list of pinned agents. `change` gets the cached
 * array, or undefined if there is none, and must return a new array rather than alter that one.
 * Pinning then starts a list, while unpinning leaves it undefined.
 */
function usePinnedAgentsWrite(
  name: string,
  send: (agentId: string) => Promise<unknown>,
  change: (pins: PinnedChatAgent[] | undefined, agentId: string) => PinnedChatAgent[] | undefined,
) {
  const cache = useQueryClient()
  const ws = useWorkspaceId()
  return useWorkspaceMutation<unknown, Error, string, EntryWrite>({
    mutationFn: send,
    onMutate: (agentId) =>
      beginEntryWrite<PinnedChatAgent[]>(cache, chatKeys.pinnedAgents(ws), (pins) => change(pins, agentId)),
    onError(err, agentId, write) {
      logger.error(`${name}.error.rollback`, { agentId, err })
      write?.undo()
    },
    onSettled: (_answer, _error, _agentId, write) => write?.end(),
  })
}

/**
 * `sessionId` selects the cached list, `wakeupId` the entry in it.
 */
interface WakeupRef {
  sessionId: string
  wakeupId: string
}

/**
 * Writes one wakeup. With `fields` the change shows at once; without it the cache waits for the
 * server, because the result cannot be foretold here.
 */
function useWakeupWrite<Variables extends WakeupRef>(
  name: string,
  send: (variables: Variables) => Promise<unknown>,
  fields?: () => Partial<ChatWakeup>,
) {
  const cache = useQueryClient()
  const ws = useWorkspaceId()
  return useWorkspaceMutation<unknown, Error, Variables, EntryWrite | undefined>({
    mutationFn: send,
    // Returns undefined without `fields`, which is how the later steps know that nothing was
    // written.
    onMutate: ({ sessionId, wakeupId }) =>
      fields &&
      beginEntryWrite<ChatWakeup[]>(cache, chatKeys.wakeups(sessionId), (wakeups) =>
        wakeups?.map((wakeup) => (wakeup.id === wakeupId ? { ...wakeup, ...fields() } : wakeup)),
      ),
    onError(err, { sessionId }, write) {
      logger.warn(`${name}.error`, { sessionId, err })
      write?.undo()
    },
    onSettled(_answer, _error, { sessionId }, write) {
      // An optimistic write is closed by its own handle. Otherwise nothing has touched the chat's
      // wakeups yet, so they are reloaded here.
      if (write) write.end()
      else refresh(cache, chatKeys.wakeups(sessionId))
      // The list across all chats is never written optimistically, so it is reloaded in both
      // cases, also after an error.
      refresh(cache, chatKeys.myWakeups(ws))
    },
  })
}

/**
 * The wakeup stays in the list with its end recorded, instead of being removed.
 */
export const useCancelChatWakeup = () =>
  useWakeupWrite<WakeupRef>(
    'cancelChatWakeup',
    ({ sessionId, wakeupId }) => api.cancelChatWakeup(sessionId, wakeupId),
    () => ({ status: 'cancelled', end_reason: 'cancelled_by_user', ended_at: new Date().toISOString() }),
  )

/**
 * Passes no `fields`, so the new time appears only once the list has been reloaded.
 */
export const useRescheduleChatWakeup = () =>
  useWakeupWrite<WakeupRef & { timing: ChatWakeupTiming }>('rescheduleChatWakeup', ({ sessionId, wakeupId, timing }) =>
    api.rescheduleChatWakeup(sessionId, wakeupId, timing),
  )

/** Retries the report of a wakeup whose run has failed. */
export const useRetryChatWakeup = () =>
  useWakeupWrite<WakeupRef>('retryChatWakeup', ({ sessionId, wakeupId }) => api.retryChatWakeup(sessionId, wakeupId))

/** Tells the server that the composer has restored a prompt. Also succeeds if that was already confirmed. */
export const useConsumeChatDraftRestore = () =>
  useWorkspaceMutation({
    // Leaves the cache alone: neither the stored prompts nor any other entry is changed or
    // reloaded here.
    mutationFn: ({ sessionId, restoreId }: { sessionId: string; restoreId: string }) =>
      api.consumeChatDraftRestore(sessionId, restoreId),
  })

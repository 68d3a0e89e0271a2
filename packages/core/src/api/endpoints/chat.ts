/*
 * Turns the chat routes into typed calls on one Http object. A method names its route and passes
 * path ids, query and body; for answers that matter it adds a schema, which decides what the
 * caller gets. Lists and status reads pair the schema with an empty fallback through orElse, while
 * creating a session and sending a message use orFail, because a made-up result would mislead the
 * caller. Commands without a useful answer go through send. Nothing is kept between calls, so the
 * caller holds session ids and paging cursors and passes them back in.
 */
import { z } from 'zod'
import type {
  ChatCursor,
  ChatDraftRestore,
  ChatMessage,
  ChatMessagesPage,
  ChatSession,
  ChatWakeup,
  PendingChatTask,
  PinnedChatAgent,
  QueuedChatTask,
} from '../../types/chat.ts'
import type { Http } from '../http.ts'
import { AttachmentResponseSchema } from './attachments.ts'
import { flag, listOf, maybe, number, record, text } from './fields.ts'
import { callsOf, orElse, orFail, orIfMissing } from './shapes.ts'

/**
 * The id has no fallback here, so a session without one does not parse. It goes into the path of
 * nearly every other call.
 */
const ChatSessionSchema: z.ZodType<ChatSession> = record({
  id: z.string(),
  agent_id: text,
  title: text,
  created_at: text,
})
const ChatSessionListSchema = z.array(ChatSessionSchema)

/**
 * The catch turns a missing or unknown role into 'assistant': a message with role 'system' is
 * parsed as an assistant message. Without it, one such message would make the whole list or page
 * invalid.
 */
const ChatMessageSchema: z.ZodType<ChatMessage> = record({
  id: z.string(),
  chat_session_id: text,
  role: z.enum(['user', 'assistant']).catch('assistant'),
  content: text,
  attachments: maybe(z.array(AttachmentResponseSchema)),
  quick_actions: maybe(z.array(record({ label: text, prompt: text, primary: flag }))),
  created_at: text,
})
const ChatMessageListSchema = z.array(ChatMessageSchema)

/**
 * Both halves are required, because listChatMessagesPage sends them back together as
 * before_created_at and before_id.
 */
const ChatCursorSchema: z.ZodType<ChatCursor> = z.object({ created_at: z.string(), id: z.string() })
/**
 * A page without next_cursor parses as null. A cursor that is present but incomplete is not
 * repaired and makes the page invalid.
 */
export const ChatMessagesPageSchema: z.ZodType<ChatMessagesPage> = record({
  messages: ChatMessageListSchema,
  limit: number,
  has_more: flag,
  next_cursor: ChatCursorSchema.nullable().default(null),
})

/**
 * The result of a sent message: the run that will answer it, and whether the message steers that run or is queued
 * behind it.
 */
export type SendChatMessageResponse = z.infer<typeof SendChatMessageResponseSchema>
/**
 * Only message_id is a plain required string. The flags about steering and queueing go through
 * maybe, so an answer without them still parses.
 */
export const SendChatMessageResponseSchema = record({
  message_id: z.string(),
  task_id: text,
  message_task_id: maybe(z.string()),
  message_created_at: maybe(z.string()),
  created_at: text,
  steered: maybe(z.boolean()),
  supports_queue: maybe(z.boolean()),
  queued: maybe(z.boolean()),
  /** The files that are attached to the message. Older servers omit this. */
  attachment_ids: maybe(z.array(z.string())),
})

/**
 * A missing or non-text status becomes 'queued', so the task stays in the list. A task without an
 * id is not accepted, since prioritizing it needs the id.
 */
const QueuedChatTaskSchema: z.ZodType<QueuedChatTask> = record({
  task_id: z.string(),
  status: z.string().catch('queued'),
  created_at: text,
})
/**
 * An object without any of these fields is valid and means that no task is pending. This is what
 * lets getPendingChatTask use {} as its fallback.
 */
const PendingChatTaskSchema: z.ZodType<PendingChatTask> = record({
  task_id: maybe(z.string()),
  status: maybe(z.string()),
  queued_tasks: maybe(z.array(QueuedChatTaskSchema)),
})
/**
 * The list is parsed as a whole: one entry without a task_id makes it invalid, and
 * listPendingChatTasks then falls back to no tasks.
 */
const PendingChatTasksSchema = record({
  tasks: z.array(record({ task_id: z.string(), chat_session_id: text, agent_id: maybe(z.string()) })),
})

const ChatWakeupSchema: z.ZodType<ChatWakeup> = record({
  id: z.string(),
  chat_session_id: text,
  kind: text,
  status: text,
})
export const ChatWakeupListSchema = z.array(ChatWakeupSchema)

const ChatDraftRestoreSchema: z.ZodType<ChatDraftRestore> = record({
  id: z.string(),
  chat_session_id: text,
  content: text,
  attachments: listOf(AttachmentResponseSchema),
})
export const ChatDraftRestoresResponseSchema = record({ restores: z.array(ChatDraftRestoreSchema) })

const PinnedChatAgentSchema: z.ZodType<PinnedChatAgent> = record({ agent_id: z.string(), position: number })
const PinnedChatAgentListSchema = z.array(PinnedChatAgentSchema)

const PrioritizeQueuedChatTaskResponseSchema = record({ task_id: text, active_task_id: text })
const StartOrsaOnboardingResponseSchema = record({ started: flag })

/**
 * When a chat's wakeup fires: at a set time, or repeatedly at an interval until it expires. Omitted fields keep their
 * value.
 */
export type ChatWakeupTiming = { at: string } | { interval_seconds?: number; expires_at?: string }

export function chatEndpoints(http: Http) {
  // The helper is chosen by what happens to the answer, not by the HTTP verb: some POST routes
  // below use read because their result is parsed with a fallback.
  const { create, read, send } = callsOf(http)

  /** Fetches the whole conversation at once. */
  const listChatMessages = (sessionId: string) =>
    read('GET /api/chat/sessions/:id/messages', orElse(ChatMessageListSchema, []), { id: sessionId })

  // Shared by the two wakeup lists, so that a malformed answer gives an empty list in both.
  const wakeups = orElse(ChatWakeupListSchema, [])

  return {
    // A malformed answer also gives an empty list, so the caller cannot tell it from having no
    // sessions.
    listChatSessions: (workspaceSlug?: string) =>
      read('GET /api/chat/sessions', orElse(ChatSessionListSchema, []), { workspaceSlug }),

    // There is no sensible fallback for a new session, because its id is needed for the calls that
    // follow. A malformed answer therefore rejects, which does not prove that the server created
    // nothing.
    createChatSession: (
      data: { agent_id: string; project_id?: string | null; title?: string },
      workspaceSlug?: string,
    ) =>
      create('POST /api/chat/sessions', orFail(ChatSessionSchema, 'Invalid chat session response'), {
        body: data,
        workspaceSlug,
      }),

    // Leaving project_id out and passing null are different requests, so pass null only on
    // purpose.
    updateChatSession: (id: string, data: { title?: string; project_id?: string | null }) =>
      send('PATCH /api/chat/sessions/:id', { id, body: data }),

    deleteChatSession: (id: string) => send('DELETE /api/chat/sessions/:id', { id }),

    // The wanted state is sent instead of a toggle, so repeating the call with the same value asks
    // for the same result. Pinning works the same way.
    setChatSessionArchived: (id: string, archived: boolean) =>
      send('PUT /api/chat/sessions/:id/archived', { id, body: { archived } }),

    setChatSessionPinned: (id: string, pinned: boolean) =>
      send('PUT /api/chat/sessions/:id/pinned', { id, body: { pinned } }),

    markChatSessionRead: (id: string) => send('POST /api/chat/sessions/:id/read', { id }),

    listChatMessages,

    /** Fetches the newest page of messages, or the page before the cursor `before`. */
    listChatMessagesPage: async (
      sessionId: string,
      { limit = 50, before }: { limit?: number; before?: ChatCursor | null } = {},
    ): Promise<ChatMessagesPage> => {
      // Wraps a list as the last page: no more messages and no cursor, so a caller that pages
      // stops here. With limit 50 and a fetched conversation of 120 messages, the page holds all
      // 120 and still reports limit 50, so the number of messages may exceed the limit.
      const pageOf = (messages: ChatMessage[]) => ({ messages, limit, has_more: false, next_cursor: null })
      // The promise is not awaited yet, because the handling of a 404 depends on `before`. Without
      // a cursor, or with null, both cursor fields are undefined. A malformed page becomes an
      // empty last page.
      const page = read('GET /api/chat/sessions/:id/messages/page', orElse(ChatMessagesPageSchema, pageOf([])), {
        id: sessionId,
        query: { limit, before_created_at: before?.created_at, before_id: before?.id },
      })
      // Fetching everything for a later page would return messages that the caller already has.
      // For the first page, null marks the 404; an empty page is an object, so an empty
      // conversation does not trigger the second request.
      if (before) return page
      // Servers without paging answer 404, so the whole conversation is fetched instead. For a later page, a 404 is a
      // real error.
      return (await orIfMissing<ChatMessagesPage | null>(page, null)) ?? pageOf(await listChatMessages(sessionId))
    },

    /** The message is sent to the active run, unless it should be queued behind it. */
    sendChatMessage: (
      sessionId: string,
      content: string,
      attachmentIds: string[] = [],
      options: { queue?: boolean } = {},
    ) =>
      create(
        'POST /api/chat/sessions/:id/messages',
        orFail(SendChatMessageResponseSchema, 'invalid send chat message response'),
        {
          id: sessionId,
          body: {
            content,
            steer: !options.queue,
            attachment_ids: attachmentIds.length > 0 ? attachmentIds : undefined,
          },
        },
      ),

    /** Starts the first conversation with the built-in assistant. */
    startOrsaOnboarding: (sessionId: string, data: unknown, workspaceSlug?: string | null) =>
      read('POST /api/chat/sessions/:id/onboarding', orElse(StartOrsaOnboardingResponseSchema, {}), {
        id: sessionId,
        body: data,
        workspaceSlug,
      }),

    // The fallback {} reads as "nothing pending", so a malformed answer looks the same as an idle
    // chat.
    getPendingChatTask: (sessionId: string) =>
      read('GET /api/chat/sessions/:id/pending-task', orElse(PendingChatTaskSchema, {}), { id: sessionId }),

    /** The workspace's chats that are waiting for a reply. */
    listPendingChatTasks: () => read('GET /api/chat/pending-tasks', orElse(PendingChatTasksSchema, { tasks: [] })),

    // A malformed answer gives the fallback instead of an error, so check the returned ids before
    // relying on them.
    prioritizeQueuedChatTask: (sessionId: string, taskId: string) =>
      read(
        'POST /api/chat/sessions/:id/queued-tasks/:taskId/prioritize',
        orElse(PrioritizeQueuedChatTaskResponseSchema, {}),
        { id: sessionId, taskId },
      ),

    // Takes no task ids: the request addresses the session's queue as a whole.
    clearQueuedChatTasks: (sessionId: string) => send('DELETE /api/chat/sessions/:id/queued-tasks', { id: sessionId }),

    /** The new suggestions arrive as a realtime event. */
    regenerateChatQuickActions: (sessionId: string, messageId: string) =>
      send('POST /api/chat/sessions/:id/messages/:messageId/quick-actions', { id: sessionId, messageId }),

    listChatDraftRestores: (sessionId: string) => {
      // One empty result serves two cases: a malformed answer and a 404.
      const none = { restores: [] }
      const answer = orElse(ChatDraftRestoresResponseSchema, none)
      return orIfMissing(read('GET /api/chat/sessions/{id}/draft-restores', answer, { id: sessionId }), none)
    },

    /** Tells the server that the composer has restored the text. Can safely be called twice. */
    consumeChatDraftRestore: (sessionId: string, restoreId: string) =>
      send('DELETE /api/chat/sessions/:id/draft-restores/:restoreId', { id: sessionId, restoreId }),

    listChatSessionWakeups: (sessionId: string) =>
      orIfMissing(read('GET /api/chat/sessions/{id}/wakeups', wakeups, { id: sessionId }), []),

    // A 404 counts as having no wakeups. Other errors still reach the caller.
    listMyChatWakeups: () => orIfMissing(read('GET /api/chat/my-wakeups', wakeups), []),

    // The timing is the request body as it stands. The type allows either a set time or the
    // interval fields, and `expires_at` may be sent without an interval.
    rescheduleChatWakeup: (sessionId: string, wakeupId: string, timing: ChatWakeupTiming) =>
      send('PATCH /api/chat/sessions/:id/wakeups/:wakeupId', { id: sessionId, wakeupId, body: timing }),

    retryChatWakeup: (sessionId: string, wakeupId: string) =>
      send('POST /api/chat/sessions/:id/wakeups/:wakeupId/retry', { id: sessionId, wakeupId }),

    cancelChatWakeup: (sessionId: string, wakeupId: string) =>
      send('DELETE /api/chat/sessions/:id/wakeups/:wakeupId', { id: sessionId, wakeupId }),

    /** Fetches the agents on the quick-agent bar. */
    listPinnedChatAgents: () => read('GET /api/chat/pinned-agents', orElse(PinnedChatAgentListSchema, [])),
    // Only the agent is named. The position that listPinnedChatAgents returns is not part of the
    // request.
    pinChatAgent: (agentId: string) => send('PUT /api/chat/pinned-agents/:agentId', { agentId }),
    unpinChatAgent: (agentId: string) => send('DELETE /api/chat/pinned-agents/:agentId', { agentId }),
  }
}

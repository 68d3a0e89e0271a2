/*
 * Serves the chat endpoints: sessions, messages, queued runs, draft restores, wakeups and the
 * user's quick-agent bar. Handlers under a session address resolve the session through chatOf,
 * which also checks ownership, before they touch anything that hangs on it. They then read the
 * body with readFields and leave most of the work to the chat, wakeup and run modules. Handlers
 * whose writes belong together run inside store.commit.
 */
import {
  changeWakeup,
  chatWakeups,
  checkWakeupLimits,
  showChatWakeup,
  startTurn,
  type StoredChatWakeup,
} from '../chat/chat-wakeups.ts'
import {
  addMessage,
  changeChat,
  chatMessages,
  chatNews,
  chats,
  createChat,
  messagesOf,
  sendMessage,
  showChat,
  showMessage,
  type StoredChat,
} from '../chat/chats.ts'
import { openRunsOf } from '../chat/open-runs.ts'
import { draftRestores, pendingOf, settleCancelled, showRestore } from '../chat/pending.ts'
import type { WorkspaceCall } from '../engine/call.ts'
import { flag, list, number, optional, readFields, text, time } from '../engine/fields.ts'
import { findHere } from '../engine/find-here.ts'
import { gone, refuse } from '../engine/refusal.ts'
import { forMembers, inWorkspace } from '../engine/routes.ts'
import { remove, tell } from '../engine/write.ts'
import { queueRun } from '../runs/runs.ts'
import { cancelRuns } from '../runs/task.ts'
import { agents } from './agents.ts'

/**
 * A chat of another user or another workspace gets the same answer as one that does not exist, so
 * the caller cannot tell them apart. A chat that is not found fails the first comparison, which is
 * why owner_id can be read after it.
 */
const chatOf = (call: WorkspaceCall): StoredChat => {
  const chat = chats.find(call.store, call.params['id'] ?? '')
  return chat?.workspace_id === call.workspace.id && chat.owner_id === call.userId ? chat : gone('chat')
}
/**
 * Builder chats are left out here and so are missing from both the session list and the pending
 * tasks. chatOf has no such filter, so they can still be opened by id.
 */
const mine = ({ store, workspace, userId }: WorkspaceCall) =>
  chats.list(store, { workspaceId: workspace.id, ownerId: userId }).filter((chat) => !chat.is_builder)

/**
 * Ownership comes from chatOf, which runs even when no wakeup was found. A foreign chat is
 * therefore reported as a missing chat, and a wakeup of another chat as a missing wakeup.
 */
const wakeupOf = (call: WorkspaceCall): StoredChatWakeup => {
  const wakeup = chatWakeups.find(call.store, call.params['wakeupId'] ?? '')
  return wakeup?.parent_id === chatOf(call).id ? wakeup : gone('wakeup')
}

/** Returns a page of messages, oldest first: the latest ones, or those before a given message. */
function page(call: WorkspaceCall) {
  const { store, query } = call
  // A missing, zero or non-numeric limit becomes 50, and 500 becomes 200.
  const limit = Math.min(200, Number(query.get('limit')) || 50)
  const before = query.get('before_id')
  const all = messagesOf(store, chatOf(call))
  // The given message is itself excluded, because its index becomes the exclusive end. If it is no
  // longer in the chat, findIndex gives -1 and the request ends as gone.
  const end = before ? all.findIndex(({ id }) => id === before) : all.length
  if (end < 0) return gone('message')
  // With 120 messages and a limit of 50, the first page covers indexes 70 to 119. Passing the id
  // of message 70 gives 20 to 69, and the next page gives 0 to 19 with has_more false.
  const start = Math.max(0, end - limit)
  const messages = all.slice(start, end)
  const oldest = messages[0]
  return {
    messages: messages.map((message) => showMessage(store, message)),
    limit,
    has_more: start > 0,
    next_cursor: start > 0 && oldest ? { created_at: oldest.created_at, id: oldest.id } : null,
  }
}

const waitingRuns = (call: WorkspaceCall, chat: StoredChat) =>
  openRunsOf(call.store, chat.id).filter(({ status }) => status === 'queued')

/**
 * Gives a waiting run a higher priority than the other runs behind the head of the chat's open
 * runs.
 */
function prioritize(call: WorkspaceCall) {
  const { store, params } = call
  return store.commit(() => {
    const chat = chatOf(call)
    // The head is neither a candidate nor part of the maximum below. Asking for the head, for a
    // run that has started or for a run of another chat ends in the 409.
    const [head, ...rest] = openRunsOf(store, chat.id)
    const chosen = rest.find(({ id, status }) => id === params['taskId'] && status === 'queued')
    if (!chosen) return refuse(409, 'This message no longer waits.', { code: 'task_not_queued' })
    // Priorities of 0, 2 and none give 3. The result is at least 1, so it also beats runs that
    // have no priority.
    const first = Math.max(0, ...rest.map(({ priority }) => priority ?? 0)) + 1
    // This sets one field inside the stored JSON and leaves the rest of the document as it is. The
    // tell call after it is what informs clients.
    store.db.run(`UPDATE tasks SET document = json_set(document, '$.priority', ?) WHERE id = ?`, [first, chosen.id])
    tell(call, [chatNews(chat, 'session_updated')])
    // A head that is still queued is not active, so its id is then left out of the answer.
    const isActive = head !== undefined && head.status !== 'queued'
    return { task_id: chosen.id, ...(isActive && { active_task_id: head.id }) }
  })
}

/**
 * Changes the times or the interval of an active wakeup. The checks come before the single write,
 * so a refused request changes nothing.
 */
function reschedule(call: WorkspaceCall) {
  const { at, expires_at, interval_seconds } = readFields(
    { at: optional(time), expires_at: optional(time), interval_seconds: optional(number) },
    call.body,
    true,
  ) as { at?: string; expires_at?: string; interval_seconds?: number }
  const wakeup = wakeupOf(call)
  if (wakeup.status !== 'active') refuse(409, 'This wakeup has ended.', { code: 'wakeup_ended' })
  const now = call.store.now()
  const chosen = at ?? expires_at
  // The times are compared as text, which matches time order as long as both have the same ISO
  // form. A time equal to now is refused too.
  if (chosen !== undefined && chosen <= now) refuse(400, 'Choose a time that is still to come.', { code: 'past_time' })
  // The limits are checked on the wakeup as it would be after the change, so fields that were not
  // sent count with their stored values.
  checkWakeupLimits(call.store, {
    ...wakeup,
    ...(at && { fire_at: at }),
    ...(expires_at && { expires_at }),
    ...(interval_seconds && { interval_seconds }),
  })
  // A new interval counts from now, not from the last evaluation: 900 seconds set at 10:00 puts
  // next_eval_at at 10:15.
  changeWakeup(call, wakeup, {
    ...(at && { fire_at: at }),
    ...(expires_at && { expires_at }),
    ...(interval_seconds && {
      interval_seconds,
      next_eval_at: new Date(Date.parse(now) + interval_seconds * 1000).toISOString(),
    }),
  })
}

/**
 * The links.kind value for a link from a user to an agent. Listing, adding and removing must use
 * the same value. It has nothing to do with the pinned flag of a session.
 */
const pinned = 'chat_agent'
/** The agents in the user's quick-agent bar. */
const pinnedAgents = ({ store, workspace, userId }: WorkspaceCall) =>
  store.db.all<{ agent_id: string; position: number }>(
    `SELECT to_id AS agent_id, links.position FROM links JOIN records ON records.id = to_id
     WHERE links.kind = ? AND from_id = ? AND workspace_id = ? ORDER BY links.position`,
    [pinned, userId, workspace.id],
  )

export const chatRoutes = [
  forMembers('GET /api/chat/sessions', (call) => mine(call).map((chat) => showChat(call.store, chat))),
  forMembers('POST /api/chat/sessions', (call) => {
    const fields = { agent_id: text(1), project_id: optional(text(1)), title: optional(text(0, 200)) }
    const input = readFields(fields, call.body, true) as Parameters<typeof createChat>[1]
    return showChat(call.store, createChat(call, input))
  }),
  inWorkspace('PATCH /api/chat/sessions/:id', (call) => {
    const input = readFields({ title: text(0, 200), project_id: optional(text(1)) }, call.body, false)
    return showChat(call.store, changeChat(call, chatOf(call), input))
  }),
  inWorkspace('DELETE /api/chat/sessions/:id', (call) =>
    call.store.commit(() => {
      const chat = chatOf(call)
      // Open runs are cancelled while the chat and its messages still exist. The commit keeps this
      // together with the removals below.
      for (const { id } of openRunsOf(call.store, chat.id)) cancelRuns(call, { taskId: id })
      // These records point to the chat by parentId and are removed before it. The cast is needed
      // because kind is a union of three record types, and no single type fits the remove method
      // of all of them.
      for (const kind of [chatMessages, chatWakeups, draftRestores])
        for (const held of kind.list(call.store, { parentId: chat.id })) kind.remove(call.store, held as never)
      remove(call, chats, chat.id, { announce: (held) => [chatNews(held, 'session_deleted')] })
    }),
  ),
  inWorkspace('PUT /api/chat/sessions/:id/archived', (call) => {
    const { archived } = readFields({ archived: flag }, call.body, true)
    const status = archived ? 'archived' : 'active'
    // Archiving also clears the unread count. Unarchiving spreads false, which adds nothing, so
    // the count stays as it is.
    changeChat(call, chatOf(call), { status, ...(archived === true && { unread_count: 0 }) })
  }),
  inWorkspace('PUT /api/chat/sessions/:id/pinned', (call) => {
    changeChat(call, chatOf(call), readFields({ pinned: flag }, call.body, true))
  }),
  inWorkspace('POST /api/chat/sessions/:id/read', (call) => {
    const chat = chatOf(call)
    // Keeps `updated_at`, because reading a chat must not change its position in the list.
    changeChat(call, chat, { unread_count: 0, updated_at: chat.updated_at }, 'session_read')
  }),

  inWorkspace('GET /api/chat/sessions/:id/messages', (call) =>
    messagesOf(call.store, chatOf(call)).map((message) => showMessage(call.store, message)),
  ),
  inWorkspace('GET /api/chat/sessions/:id/messages/page', page),
  inWorkspace('POST /api/chat/sessions/:id/messages', (call) => {
    const fields = { content: text(1), steer: optional(flag), attachment_ids: optional(list(text(1))) }
    return sendMessage(call, chatOf(call), readFields(fields, call.body, true) as Parameters<typeof sendMessage>[2])
  }),
  inWorkspace('POST /api/chat/sessions/:id/onboarding', (call) =>
    call.store.commit(() => {
      const chat = chatOf(call)
      // Onboarding can only open an empty chat. A repeated request finds the first kickoff message
      // and queues no second run.
      if (messagesOf(call.store, chat).length > 0) return { started: false }
      // The run is queued first because the message stores its task id.
      const { task } = queueRun(call, { agentId: chat.agent_id, chat_session_id: chat.id, source: 'chat' })
      // The whole request body becomes the message content as JSON text, and message_kind tells it
      // apart from typed messages.
      const content = JSON.stringify(call.body)
      addMessage(call, chat, { role: 'user', content, message_kind: 'onboarding_kickoff', task_id: task.id })
      return { started: true }
    }),
  ),
  inWorkspace('POST /api/chat/sessions/:id/messages/:messageId/quick-actions', (call) =>
    call.store.commit(() => {
      const chat = chatOf(call)
      // The message is looked up by id alone, so the parent check below is what keeps messages of
      // other chats out.
      const message = chatMessages.find(call.store, call.params['messageId'] ?? '')
      if (message?.parent_id !== chat.id) return gone('message')
      // There is no model to create new suggestions, so only their order changes.
      const quick_actions = (message.quick_actions ?? []).toReversed()
      chatMessages.update(call.store, { ...message, quick_actions }, message)
      // A message without quick actions has nothing to reorder, and clients are told that as a
      // failure.
      const failed = quick_actions.length === 0
      tell(call, [chatNews(chat, 'quick_actions', { message_id: message.id, quick_actions, failed })])
      return undefined
    }),
  ),

  inWorkspace('GET /api/chat/sessions/:id/pending-task', (call) => pendingOf(call.store, chatOf(call).id)),
  inWorkspace('GET /api/chat/pending-tasks', (call) => ({
    tasks: mine(call).flatMap((chat) =>
      // The active run comes last, because clients use the last one of several for the same chat.
      openRunsOf(call.store, chat.id)
        .toReversed()
        .map(({ id, agent_id, status }) => ({
          task_id: id,
          chat_session_id: chat.id,
          agent_id,
          status,
        })),
    ),
  })),
  inWorkspace('POST /api/chat/sessions/:id/queued-tasks/:taskId/prioritize', prioritize),
  inWorkspace('DELETE /api/chat/sessions/:id/queued-tasks', (call) =>
    call.store.commit(() => {
      // The head survives even when it is queued itself. With A, B and C all queued, B and C are
      // removed; with A running, the result is the same.
      const [head] = openRunsOf(call.store, chatOf(call).id)
      // The list is read once before the loop starts, so cancelling a run does not disturb the
      // iteration.
      for (const task of waitingRuns(call, chatOf(call)))
        if (task.id !== head?.id) {
          cancelRuns(call, { taskId: task.id })
          // Settles the cancelled run's part in the chat, using the task as it was read before the
          // cancellation.
          settleCancelled(call, task, 'remove')
        }
    }),
  ),
  inWorkspace('GET /api/chat/sessions/:id/draft-restores', (call) => ({
    restores: draftRestores
      .list(call.store, { parentId: chatOf(call).id })
      .map((restore) => showRestore(call.store, restore)),
  })),
  // Succeeds even if the record is already gone, because another window may have deleted it.
  inWorkspace('DELETE /api/chat/sessions/:id/draft-restores/:restoreId', (call) => {
    const restore = draftRestores.find(call.store, call.params['restoreId'] ?? '')
    // The chat must still belong to the user. A restore of another chat is left alone without an
    // error.
    if (restore?.parent_id === chatOf(call).id) draftRestores.remove(call.store, restore)
  }),

  inWorkspace('GET /api/chat/sessions/:id/wakeups', (call) =>
    chatWakeups.list(call.store, { parentId: chatOf(call).id }).map((wakeup) => showChatWakeup(call.store, wakeup)),
  ),
  inWorkspace('GET /api/chat/my-wakeups', (call) =>
    chatWakeups
      .list(call.store, { workspaceId: call.workspace.id, ownerId: call.userId })
      .map((wakeup) => showChatWakeup(call.store, wakeup)),
  ),
  inWorkspace('PATCH /api/chat/sessions/:id/wakeups/:wakeupId', reschedule),
  inWorkspace('DELETE /api/chat/sessions/:id/wakeups/:wakeupId', (call) => {
    const wakeup = wakeupOf(call)
    const end = { status: 'cancelled', end_reason: 'cancelled_by_user', ended_at: call.store.now() } as const
    // Cancelling a wakeup that has already ended succeeds and keeps its first end_reason and
    // ended_at.
    if (wakeup.status === 'active') changeWakeup(call, wakeup, end)
  }),
  inWorkspace('POST /api/chat/sessions/:id/wakeups/:wakeupId/retry', (call) =>
    call.store.commit(() => {
      const wakeup = wakeupOf(call)
      // startTurn returns the id of the new run, which the wakeup then records. The commit
      // prevents a run that its wakeup does not know about.
      const last_task_id = startTurn(call, chatOf(call), wakeup)
      changeWakeup(call, wakeup, { last_task_id }, last_task_id)
    }),
  ),

  inWorkspace('GET /api/chat/pinned-agents', pinnedAgents),
  inWorkspace('PUT /api/chat/pinned-agents/:agentId', (call) => {
    const { store, userId } = call
    const agent = findHere(call, agents, call.params['agentId'])
    // A new agent goes to the end of the bar: positions 1 and 4 give 5, and an empty bar gives 1.
    const last = Math.max(0, ...pinnedAgents(call).map(({ position }) => position))
    // OR IGNORE drops the new row instead of failing when it would break a uniqueness rule of the
    // table; the existing link then keeps its position.
    store.db.run('INSERT OR IGNORE INTO links (kind, from_id, to_id, position, created_at) VALUES (?, ?, ?, ?, ?)', [
      pinned,
      userId,
      agent.id,
      last + 1,
      store.now(),
    ])
    return undefined
  }),
  inWorkspace('DELETE /api/chat/pinned-agents/:agentId', ({ store, userId, params }) => {
    // The agent is not looked up, so removing one that is not pinned, or no longer exists, also
    // succeeds.
    store.db.run('DELETE FROM links WHERE kind = ? AND from_id = ? AND to_id = ?', [
      pinned,
      userId,
      params['agentId'] ?? '',
    ])
  }),
]

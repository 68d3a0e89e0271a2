/*
 * Runs the client's chat calls in order against one session, from creation to deletion. The first
 * line stores its response as `chat`, and later lines take the session id from there, so the order
 * of the table is part of the test. The second message is sent with `queue: true` and stored as
 * `later`; it is then moved forward, cancelled for editing and consumed as a draft restore.
 * Wakeups and the agent's runtime are written straight to the store, and the calls then act on
 * those records.
 */
import { chatWakeups } from '../chat/chat-wakeups.ts'
import { insert } from '../engine/write.ts'
import { agents } from '../families/agents.ts'
import { runtimes } from '../families/runtimes.ts'
import { aList, type At, aText, has, includes, line } from './line.ts'

/**
 * The time is calculated when a line runs, not when the table is built, so it stays in the future
 * however long earlier lines take. For example, `inHours(2)` adds 7,200,000 ms to the current
 * time.
 */
const inHours = (hours: number) => new Date(Date.now() + hours * 3_600_000).toISOString()

/** Creates a wakeup directly, because only agents can do that. */
const promise = ({ store, workspace, me, kept }: At) => {
  // The wakeup hangs under the stored session, so this works only after the line that keeps
  // `chat`.
  const place = { workspace_id: workspace.id, parent_id: kept('chat').id, owner_id: me.id }
  // Due in one hour, so rescheduling to `inHours(2)` really changes the time.
  const wakeup = { kind: 'at', status: 'active', title: 'Look at the ferries', fire_at: inHours(1) } as const
  // Each call inserts a new record. The lines that reschedule, cancel and retry therefore each get
  // an active wakeup of their own and don't depend on what the others did.
  return insert({ store }, chatWakeups, { ...place, ...wakeup }).id
}

/** Gives the agent a runtime, because users can't write to an agent without one. */
const withRuntime = ({ store, workspace, me, agent }: At) => {
  const machine = { name: 'Here', provider: 'practice', runtime_mode: 'local', status: 'online' } as const
  const { id } = insert({ store }, runtimes, { ...machine, workspace_id: workspace.id, owner_id: me.id })
  // Reads the stored record again, because `update` takes both the new document and the one it
  // replaces.
  const held = agents.find(store, agent.id)!
  // Spreading `held` keeps the agent's other fields; only `runtime_id` changes. The `agent`
  // returned below is still the object from the start, without the new runtime, which is enough
  // for a caller that needs its id.
  agents.update(store, { ...held, runtime_id: id }, held)
  return agent
}

/**
 * Expected lists in plain brackets must match in length too: the second `listChatSessions` allows
 * exactly one session, with the title, pin and archive state that the lines before it set. The
 * page with `limit: 1` holds the newer of the two messages and so reports `has_more`.
 */
export const chat = [
  line('createChatSession', (at) => [{ agent_id: withRuntime(at).id }], has({ id: aText, title: '' }), 'chat'),
  line(
    'sendChatMessage',
    ({ kept }) => [kept('chat').id, 'Why is the ferry late?'],
    has({ task_id: aText, steered: false, queued: false, supports_queue: true }),
  ),
  line(
    'sendChatMessage',
    ({ kept }) => [kept('chat').id, 'And the bus?', [], { queue: true }],
    has({ queued: true }),
    'later',
  ),
  line(
    'listChatSessions',
    () => [],
    includes({ title: 'Why is the ferry late?', last_message: has({ role: 'user' }) }),
  ),
  line('listChatMessages', ({ kept }) => [kept('chat').id], includes({ content: 'And the bus?', task_id: aText })),
  line(
    'listChatMessagesPage',
    ({ kept }) => [kept('chat').id, { limit: 1 }],
    has({ has_more: true, next_cursor: has({ id: aText }), messages: [has({ content: 'And the bus?' })] }),
  ),
  line(
    'getPendingChatTask',
    ({ kept }) => [kept('chat').id],
    has({ status: 'queued', content: 'Why is the ferry late?', queued_tasks: includes({ content: 'And the bus?' }) }),
  ),
  line('listPendingChatTasks', () => [], has({ tasks: includes({ chat_session_id: aText }) })),
  line(
    'prioritizeQueuedChatTask',
    ({ kept }) => [kept('chat').id, kept('later').task_id ?? ''],
    has({ task_id: aText }),
  ),
  line(
    'cancelTaskById',
    ({ kept }) => [kept('later').task_id ?? '', { queuedAction: 'edit', sessionId: kept('chat').id }],
    has({ cancelled_chat_message: has({ content: 'And the bus?', restore_to_input: false }) }),
  ),
  line(
    'listChatDraftRestores',
    ({ kept }) => [kept('chat').id],
    has({ restores: [has({ content: 'And the bus?' })] }),
    'restores',
  ),
  line('consumeChatDraftRestore', ({ kept }) => [
    kept('chat').id,
    (kept('restores') as unknown as { restores: { id: string }[] }).restores[0]!.id,
  ]),
  line('listChatDraftRestores', ({ kept }) => [kept('chat').id], has({ restores: [] })),
  line('clearQueuedChatTasks', ({ kept }) => [kept('chat').id]),

  line('updateChatSession', ({ kept }) => [kept('chat').id, { title: 'Ferries' }]),
  line('setChatSessionPinned', ({ kept }) => [kept('chat').id, true]),
  line('setChatSessionArchived', ({ kept }) => [kept('chat').id, true]),
  line('markChatSessionRead', ({ kept }) => [kept('chat').id]),
  line('listChatSessions', () => [], [has({ title: 'Ferries', pinned: true, status: 'archived', unread_count: 0 })]),
  line('rescheduleChatWakeup', (at) => [at.kept('chat').id, promise(at), { at: inHours(2) }]),
  line('listChatSessionWakeups', ({ kept }) => [kept('chat').id], [has({ kind: 'at', status: 'active' })]),
  line('listMyChatWakeups', () => [], aList),
  line('cancelChatWakeup', (at) => [at.kept('chat').id, promise(at)]),
  line('retryChatWakeup', (at) => {
    const id = promise(at)
    // A new wakeup is active, so its status is set to failed before the retry. `json_set` changes
    // this one field and leaves the rest of the document as it was.
    at.store.db.run(`UPDATE records SET document = json_set(document, '$.status', 'failed') WHERE id = ?`, [id])
    return [at.kept('chat').id, id]
  }),
  line('regenerateChatQuickActions', async ({ api, kept }) => [
    kept('chat').id,
    (await api.listChatMessages(kept('chat').id))[0]!.id,
  ]),
  line('pinChatAgent', ({ agent }) => [agent.id]),
  line('listPinnedChatAgents', () => [], [has({ agent_id: aText, position: 1 })]),
  line('unpinChatAgent', ({ agent }) => [agent.id]),
  line('deleteChatSession', ({ kept }) => [kept('chat').id]),
  line('createChatSession', ({ agent }) => [{ agent_id: agent.id, title: 'Hello' }], has({ title: 'Hello' }), 'first'),
  line('startOrsaOnboarding', ({ kept }) => [kept('first').id, { name: 'Orsa' }], has({ started: true })),
]

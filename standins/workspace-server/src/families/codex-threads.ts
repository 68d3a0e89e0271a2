/*
 * Simulates reading and steering conversations on the machine of a runtime. A POST carries out its
 * action at once and files the result through ask; the client then fetches it by request id
 * through answerTo. Threads are created when a runtime is first asked about them, and turns end
 * when a later request finds their time over, so no timer runs. Bindings are a separate flag on
 * each thread.
 */
import type { WorkspaceCall } from '../engine/call.ts'
import { flag, readFields, text, textIn } from '../engine/fields.ts'
import { findHere } from '../engine/find-here.ts'
import { answerTo, ask } from '../engine/jobs.ts'
import { records, type Stored } from '../engine/records.ts'
import { forbidden, gone, refuse } from '../engine/refusal.ts'
import { forMembers } from '../engine/routes.ts'
import { change, insert } from '../engine/write.ts'
import { runtimes, type StoredRuntime } from './runtimes.ts'

/** A conversation on a runtime's machine. The responses are scripted. */
interface Thread extends Stored {
  /**
   * The id of the runtime the thread belongs to.
   */
  parent_id: string
  name: string
  cwd: string
  messages: { role: string; text: string }[]
  /** The running turn, and when it ends. */
  turn?: { id: string; until: string }
  /**
   * Missing until a binding is first set, which counts as not bound.
   */
  bound?: boolean
}
const threads = records<Thread>('codex_thread', 'thread')
const pageSize = 5
/**
 * In milliseconds, so 25 seconds.
 */
const turnTakes = 25_000

const subjects = [
  'Sync after a long flight',
  'Why does the map flicker?',
  'Release notes for 4.2',
  'Shrink the tile cache',
  'A test for slow phones',
  'Rename the buoy layer',
  'Read the crash report',
]

/**
 * Being a member of the workspace is not enough: only the runtime's owner may see its threads.
 */
function runtimeOf(call: WorkspaceCall): StoredRuntime {
  const runtime = findHere(call, runtimes)
  return runtime.owner_id === call.userId ? runtime : forbidden('read what is on this machine')
}

function threadsOn(call: WorkspaceCall, { id }: StoredRuntime): Thread[] {
  const held = threads.list(call.store, { parentId: id })
  // Sample threads are inserted only while the runtime has none; later requests get the stored
  // ones with their changes.
  if (held.length > 0) return held
  return subjects.map((name, index) =>
    insert<Thread>(call, threads, {
      parent_id: id,
      name,
      cwd: `/home/practice/${index % 2 === 0 ? 'harbour' : 'tiles'}`,
      messages: [
        { role: 'user', text: name },
        { role: 'assistant', text: 'Practice answer: there is no model behind this thread.' },
      ],
    }),
  )
}

/** Ends the turn if its time is over. */
function settle(call: WorkspaceCall, thread: Thread): Thread {
  // A turn begun at 12:00:00 runs until 12:00:25, and the first request from then on closes it.
  // Clearing the turn ensures that the closing answer is added only once.
  if (!thread.turn || thread.turn.until > call.store.now()) return thread
  return change(call, threads, thread.id, {
    fields: ({ messages }) => ({
      turn: undefined,
      messages: [...messages, { role: 'assistant', text: 'Practice answer: done.' }],
    }),
  })
}

const show = ({ id, name, cwd, turn }: Thread) => ({ id, name, cwd, status: { type: turn ? 'active' : 'idle' } })

function carryOut(call: WorkspaceCall, runtime: StoredRuntime): unknown {
  // Turns are settled before any action, so the statuses and the turn check below reflect the
  // current time.
  const all = threadsOn(call, runtime).map((thread) => settle(call, thread))
  const action = textIn(call.body, 'action')
  if (action === 'list') {
    // The seven sample threads give five with nextCursor 5, then two with null.
    const start = Number(call.body['cursor'] ?? 0)
    const end = start + pageSize
    return { data: all.slice(start, end).map(show), nextCursor: end < all.length ? String(end) : null }
  }
  const thread = all.find(({ id }) => id === call.body['thread_id']) ?? gone(threads.noun)
  if (action === 'read')
    return { thread: show(thread), messages: thread.messages, ...(thread.turn && { activeTurnId: thread.turn.id }) }
  // Any action but send must name the turn that is still running, so a late stop cannot hit a
  // newer turn.
  if (action !== 'send' && call.body['turn_id'] !== thread.turn?.id)
    refuse(409, 'This turn has ended meanwhile.', { code: 'turn_ended' })
  const message = { role: 'user', text: action === 'stop' ? '' : textIn(call.body, 'message') }
  const until = new Date(Date.parse(call.store.now()) + turnTakes).toISOString()
  change(call, threads, thread.id, {
    // A message sent during a turn joins it without extending it: sent at 12:00:00 and again at
    // 12:00:20, the turn still ends at 12:00:25.
    fields: ({ messages, turn }) =>
      action === 'stop'
        ? { turn: undefined, messages: [...messages, { role: 'assistant', text: 'Practice answer: stopped.' }] }
        : { turn: turn ?? { id: call.store.newId(), until }, messages: [...messages, message] },
  })
  return {}
}

export const codexThreadRoutes = [
  forMembers('POST /api/runtimes/:id/codex-sessions/requests', (call) =>
    call.store.commit(() => {
      // The commit covers the ownership check, any sample threads, the action and its filed
      // answer.
      const runtime = runtimeOf(call)
      return ask(call, 'codex', runtime.id, { result: { data: carryOut(call, runtime) } })
    }),
  ),
  forMembers('GET /api/runtimes/:id/codex-sessions/requests/:requestId', (call) =>
    answerTo(call, 'codex', runtimeOf(call).id, call.params['requestId']),
  ),
  forMembers('GET /api/runtimes/:id/codex-sessions/bindings', (call) =>
    threads
      .list(call.store, { parentId: runtimeOf(call).id })
      .filter(({ bound }) => bound)
      .map(({ id }) => ({ thread_id: id })),
  ),
  forMembers('PUT /api/runtimes/:id/codex-sessions/bindings/:threadId', (call) => {
    const { bound } = readFields({ bound: flag }, call.body, true) as { bound: boolean }
    // Runs the path parameter through the same text check as body fields.
    const id = readFields({ id: text(1) }, { id: call.params['threadId'] }, true)['id'] as string
    const thread = threads.find(call.store, id)
    // A thread on another runtime counts as missing, even if the user owns both.
    if (thread?.parent_id !== runtimeOf(call).id) return gone(threads.noun)
    change(call, threads, id, { fields: () => ({ bound }) })
    return undefined
  }),
]

/*
 * Reads and controls Codex conversations on a runtime's machine through the server. An operation
 * is posted as a request, whose id is then polled until a result, an error or the deadline; only
 * then is the data checked against the schema of that operation. Listing, reading and controlling
 * sessions share this path, while the bindings to the workspace are plain requests that are
 * answered directly. Malformed answers reject instead of falling back to empty data.
 */
import { z } from 'zod'
import type { Http } from '../http.ts'
import { listOf, maybe, record, text, textOrNull } from './fields.ts'
import { callsOf, orFail } from './shapes.ts'

/** A Codex conversation stored on a runtime's machine. */
export type CodexThread = z.infer<typeof CodexThreadSchema>
const CodexThreadSchema = record({
  id: z.string(),
  name: maybe(z.string()),
  preview: maybe(z.string()),
  cwd: maybe(z.string()),
  /** "active" during a turn. */
  status: maybe(record({ type: text })),
})
/**
 * To get the next page, pass `nextCursor` to listCodexSessions as its cursor.
 */
const CodexThreadPageSchema = record({ data: z.array(CodexThreadSchema), nextCursor: textOrNull })

export type CodexThreadDetail = z.infer<typeof CodexThreadDetailSchema>
const CodexThreadDetailSchema = record({
  thread: CodexThreadSchema,
  messages: listOf(record({ role: text, text })),
  /** Absent if no turn is running. */
  activeTurnId: maybe(z.string()),
})

/** A thread that is linked to the workspace. */
export type CodexSessionBinding = z.infer<typeof CodexSessionBindingSchema>
const CodexSessionBindingSchema = record({ thread_id: z.string() })
const CodexSessionBindingListSchema = z.array(CodexSessionBindingSchema)

/**
 * Steering and stopping need the id of the running turn, which CodexThreadDetail gives as
 * `activeTurnId`. Sending needs only the thread.
 */
export type CodexSessionOperation =
  | { action: 'send'; thread_id: string; message: string }
  | { action: 'steer'; thread_id: string; turn_id: string; message: string }
  | { action: 'stop'; thread_id: string; turn_id: string }

/**
 * The id becomes part of the polling path, so an empty one is refused here.
 */
const codexSessionRequestSchema = record({ id: z.string().min(1) })
/**
 * An absent or null result means that the answer is still pending. A result with an error text has
 * failed, and any other result is finished, even without data.
 */
const codexSessionResultSchema = record({
  result: record({ data: z.unknown().optional(), error: text }).nullish(),
})

/**
 * With one second between polls, this allows at most about 35 of them, and fewer when the requests
 * themselves take long.
 */
const answerWithinMs = 35_000
const pollEveryMs = 1000

export function codexSessionsEndpoints(http: Http) {
  const { create, read, send } = callsOf(http)

  /** The server forwards the request to the runtime's machine. The result is polled until it is ready. */
  async function requestCodexSession<Schema extends z.ZodType>(
    runtimeId: string,
    operation: { action: string; [detail: string]: unknown },
    schema: Schema,
    signal?: AbortSignal,
  ): Promise<NonNullable<z.output<Schema>>> {
    const { id: requestId } = await create(
      'POST /api/runtimes/:id/codex-sessions/requests',
      orFail(codexSessionRequestSchema, 'Invalid Codex session request response'),
      { id: runtimeId, body: operation, signal, label: 'codexSessionRequest' },
    )
    const data = await waitForCodexSessionResult(runtimeId, requestId, signal)
    // The result's data is unknown until this point. The label names the operation, such as
    // `codexSession.list`.
    return orFail(schema, 'Invalid Codex session data')(data, `codexSession.${operation.action}`)
  }

  async function waitForCodexSessionResult(runtimeId: string, requestId: string, signal?: AbortSignal) {
    // The time starts after the request has been accepted. It is checked between polls, so a poll
    // that is under way may end after the deadline.
    const deadline = Date.now() + answerWithinMs
    while (Date.now() < deadline) {
      // The pause below does not listen to the signal, so an abort during it takes effect here, up
      // to a second later.
      signal?.throwIfAborted()
      const { result } = await read(
        'GET /api/runtimes/:id/codex-sessions/requests/:requestId',
        orFail(codexSessionResultSchema, 'Invalid Codex session response'),
        { id: runtimeId, requestId, signal, label: 'codexSessionResult' },
      )
      // Must come before the next check, which would return a failed result as a success.
      if (result?.error) throw new Error(result.error)
      if (result) return result.data
      await new Promise((resolve) => setTimeout(resolve, pollEveryMs))
    }
    // A timeout does not tell whether the machine carried out the operation. Sending a message
    // again without refreshing could deliver it twice.
    throw new Error('No response from the Codex host. Check the bridge and refresh before retrying.')
  }

  return {
    requestCodexSession,

    // A null, undefined or empty cursor adds no key to the request, which then asks for the first
    // page.
    listCodexSessions: (runtimeId: string, cursor?: string | null, signal?: AbortSignal) =>
      requestCodexSession(runtimeId, { action: 'list', ...(cursor && { cursor }) }, CodexThreadPageSchema, signal),

    getCodexSession: (runtimeId: string, threadId: string, signal?: AbortSignal) =>
      requestCodexSession(runtimeId, { action: 'read', thread_id: threadId }, CodexThreadDetailSchema, signal),

    controlCodexSession: async (runtimeId: string, operation: CodexSessionOperation): Promise<void> => {
      // The data is ignored, but a reported error or a timeout still rejects. No signal is passed,
      // so the wait cannot be aborted.
      await requestCodexSession(runtimeId, operation, done)
    },

    listCodexSessionBindings: (runtimeId: string, signal?: AbortSignal) =>
      read(
        'GET /api/runtimes/:id/codex-sessions/bindings',
        orFail(CodexSessionBindingListSchema, 'Invalid Codex session bindings response'),
        { id: runtimeId, signal },
      ),

    setCodexSessionBinding: (runtimeId: string, threadId: string, bound: boolean) =>
      send('PUT /api/runtimes/:id/codex-sessions/bindings/:threadId', { id: runtimeId, threadId, body: { bound } }),
  }
}

/** Accepts any result, for commands that only need to succeed. */
const done = z.unknown().transform(() => true)

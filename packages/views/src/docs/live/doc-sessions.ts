import { DocSession } from './doc-session.ts'
import { infoKey, takeDocLive, type LiveTarget } from './live-info.ts'

const SESSION_KEEP_MS = 60_000
const MAX_KEPT_SESSIONS = 5

/** The sessions that can be joined, least recently acquired first. */
const sessions = new Map<string, DocSession>()

export const findDocSession = (target: LiveTarget): DocSession | undefined => sessions.get(infoKey(target))

/** Joins or starts the session of a text. Call `releaseDocSession` once for each call. */
export function acquireDocSession(target: LiveTarget, document: string): DocSession {
  const key = infoKey(target)
  const session =
    sessions.get(key) ?? new DocSession({ ...target, document, seed: takeDocLive(target), onReset: dropSession })
  sessions.delete(key)
  sessions.set(key, session)
  session.retain()
  return session
}

/** An unused session stays connected for a minute, so that returning to the text is instant. With `discard` it ends right away. */
export function releaseDocSession(session: DocSession, { discard = false } = {}): void {
  if (discard) forget(session)
  if (!session.release(SESSION_KEEP_MS, () => dropSession(session))) return
  const idle = [...sessions.values()].filter((held) => held.idle)
  for (const old of idle.slice(0, -MAX_KEPT_SESSIONS)) dropSession(old)
}

function forget(session: DocSession): void {
  if (sessions.get(session.key) === session) sessions.delete(session.key)
  session.dropped = true
}

function dropSession(session: DocSession): void {
  forget(session)
  if (session.idle) session.destroy()
}

import { wordlessFailure } from './wordless-failure.ts'

interface Created {
  id: string
  created_at: string
}

interface Creation<Result extends Created> {
  /** Identifies the text and its place, so that the next attempt with the same text is recognised. */
  key: string
  send: () => Promise<Result>
  /** Fetches what the user has lately created there with the same text. */
  findSame: () => Promise<readonly Result[]>
}

interface LostAnswer {
  find: () => Promise<Created | undefined>
  listeners: (() => boolean | void)[]
}

/** The clocks of the server and this machine can differ by this much. */
const CLOCK_TOLERANCE_MS = 5 * 60_000

const lost = new Map<string, LostAnswer>()
/** What the server has confirmed. A lost answer can't be about any of these. */
const confirmed = new Set<string>()

/**
 * Creates something on the server. If the connection breaks before the response arrives, it may exist nevertheless. The next attempt
 * with the same key therefore looks for it first, so that nothing is created twice.
 */
export async function createOnce<Result extends Created>({ key, send, findSame }: Creation<Result>): Promise<Result> {
  const found = (await lost.get(key)?.find()) as Result | undefined
  lost.delete(key)
  if (found) return confirm(found)
  const since = Date.now() - CLOCK_TOLERANCE_MS
  try {
    return confirm(await send())
  } catch (error) {
    const find = async () =>
      (await findSame()).find(({ id, created_at: at }) => !confirmed.has(id) && Date.parse(at) >= since)
    if (wordlessFailure(error) === 'unreachable') lost.set(key, { find, listeners: [] })
    throw error
  }
}

function confirm<Result extends Created>(created: Result): Result {
  confirmed.add(created.id)
  return created
}

/**
 * After `createOnce` has failed: calls `listener` if it turns out that the server has created it after all. The listener returns
 * false if the user is about to send the text again. That attempt then finds it.
 */
export function onCreatedAfterAll(key: string, listener: () => boolean | void): void {
  lost.get(key)?.listeners.push(listener)
}

/** Called when the connection is back. Without a listener, the user still has the text, and only the next attempt looks for it. */
export async function lookForLostAnswers(): Promise<void> {
  for (const [key, answer] of lost) {
    if (answer.listeners.length === 0) continue
    const found = await answer.find().catch(() => undefined)
    if (!found || lost.get(key) !== answer || answer.listeners.some((listener) => listener() === false)) continue
    lost.delete(key)
    confirm(found)
  }
}

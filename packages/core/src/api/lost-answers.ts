import { wordlessFailure } from './wordless-failure.ts'

interface Created {
  id: string
  created_at?: string | undefined
  /** Documents and their comments have this field instead. */
  createdAt?: string | undefined
}

export interface SentText<Result extends Created = Created> {
  /** Identifies the text and its place, so that the next attempt with the same text is recognised. */
  key: string
  /** Fetches what the user has lately created there with the same text. */
  findSame: () => Promise<readonly Result[]>
}

interface Creation<Result extends Created> extends SentText<Result> {
  send: () => Promise<Result>
}

interface LostAnswer {
  find: () => Promise<Created | undefined>
  listeners: (() => boolean | void)[]
}

/** The clocks of the server and this machine can differ by this much. */
const CLOCK_TOLERANCE_MS = 5 * 60_000

const lost = new Map<string, LostAnswer>()
/** The keys of the texts whose requests have failed with these errors. */
const keyOfError = new WeakMap<object, string>()
/** What the server has confirmed. A lost answer can't be about any of these. */
const confirmed = new Set<string>()

/**
 * Creates something on the server. If the connection breaks before the response arrives, it may exist nevertheless. The next attempt
 * with the same key therefore looks for it first, so that nothing is created twice.
 */
export async function createOnce<Result extends Created>({ send, ...text }: Creation<Result>): Promise<Result> {
  const { key } = text
  const found = (await lost.get(key)?.find()) as Result | undefined
  lost.delete(key)
  if (found) return confirm(found)
  const sentAt = Date.now()
  try {
    return confirm(await send())
  } catch (error) {
    if (wordlessFailure(error) === 'unreachable') {
      noteLostAnswer(text, sentAt)
      keyOfError.set(error as object, key)
    }
    throw error
  }
}

/** Call it after a restart for a text that was sent at the given time, if it is unknown whether it has arrived. */
export function noteLostAnswer({ key, findSame }: SentText, sentAt: number): void {
  const find = async () =>
    (await findSame()).find(
      ({ id, created_at, createdAt = created_at }) =>
        !confirmed.has(id) && Date.parse(createdAt ?? '') >= sentAt - CLOCK_TOLERANCE_MS,
    )
  lost.set(key, { find, listeners: [] })
}

/** Some methods resolve to undefined if the server has accepted the request, but its response is invalid. */
function confirm<Result extends Created>(created: Result): Result
function confirm(created?: Created): Created | undefined {
  if (created) confirmed.add(created.id)
  return created
}

/**
 * After `createOnce` has failed: calls `listener` if it turns out that the server has created it after all. The listener returns
 * false if the text is sent again. That attempt then finds it. `failed` is the key or the error.
 */
export function onCreatedAfterAll(failed: unknown, listener: () => boolean | void): void {
  const key = typeof failed === 'string' ? failed : keyOfError.get(failed as object)
  lost.get(key ?? '')?.listeners.push(listener)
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

import { inThisWorkspace } from '../platform/workspace-identity.ts'
import { ApiError } from './api-error.ts'

/** Returns the record that an earlier request has created, or undefined if there is none. */
type FindCreated<Created> = () => Promise<Created | undefined>

/** How long an equal request counts as a retry. After this time, it creates another record. */
const RETRY_WITHIN_MS = 10 * 60_000

/** The requests that got no response. `findCreated` searches for the record that the request may have created. */
const unanswered = new Map<string, { findCreated: FindCreated<unknown>; failedAt: number }>()

/**
 * Creates a record, and prevents a duplicate when the person tries again: the server may have handled a request
 * although its response was lost. `request` identifies the record to create. A retry with a different `request` creates
 * another record.
 *
 * `findCreated` is only called before a retry. It must ignore records that existed before the first attempt.
 */
export async function createOnce<Created>(
  request: readonly unknown[],
  create: () => Promise<Created>,
  findCreated: FindCreated<Created>,
): Promise<Created> {
  // The window can switch to another workspace while `findCreated` searches for the record of an earlier attempt.
  const createHere = inThisWorkspace(create)
  const key = JSON.stringify(request)
  const earlier = unanswered.get(key)
  if (earlier && Date.now() - earlier.failedAt < RETRY_WITHIN_MS) {
    const created = (await earlier.findCreated()) as Created | undefined
    unanswered.delete(key)
    if (created) return created
  }
  try {
    return await createHere()
  } catch (error) {
    const isRefused = error instanceof ApiError && error.status < 500
    if (!isRefused) unanswered.set(key, { findCreated, failedAt: Date.now() })
    throw error
  }
}

/** Returns a `findCreated` that reads a list of records and returns the first match that isn't in `earlier`. */
export const findAddedTo =
  <Entry extends { id: string }>(
    /**
     * The list before the request. Without it, nothing is found, because a new record can't be told from an old one.
     */
    earlier: readonly { id: string }[] | undefined,
    read: () => Promise<readonly Entry[]>,
    isMatch: (entry: Entry) => boolean,
  ): FindCreated<Entry> =>
  async () => {
    if (!earlier) return undefined
    const known = new Set(earlier.map(({ id }) => id))
    return (await read()).find((entry) => !known.has(entry.id) && isMatch(entry))
  }

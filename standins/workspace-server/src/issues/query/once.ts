/*
 * Holds the results of repeated counts for a short time, separately for each store. `once` looks
 * for a result under the change state of the workspace, the user and a hash of the question, and
 * calls `count` only if none is held or it has expired.
 */
import { createHash } from 'node:crypto'
import type { Call } from '../../engine/call.ts'
import type { Store } from '../../engine/store.ts'
import type { Condition } from './condition.ts'

export const hash = (value: unknown): string =>
  createHash('sha256').update(JSON.stringify(value)).digest('base64url').slice(0, 22)

/** Caches counts for up to a second, or until something changes, because several windows request the same ones at once. */
const counted = new WeakMap<Store, Map<string, { until: number; value: unknown }>>()

export function once<T>(call: Call, question: unknown, count: () => T): T {
  const { store, workspace, userId } = call
  const held = counted.get(store) ?? new Map<string, { until: number; value: unknown }>()
  counted.set(store, held)
  const key = `${store.changesOf(workspace.id)} ${userId} ${hash(question)}`
  const known = held.get(key)
  if (known && known.until > Date.now()) return known.value as T
  // Keys from before a change are never asked for again, so clearing everything keeps them from
  // piling up.
  if (held.size > 200) held.clear()
  const value = count()
  held.set(key, { until: Date.now() + 1000, value })
  return value
}

export const countOf = (store: Store, { sql: where, values }: Condition): number =>
  store.db.get<{ count: number }>(`SELECT count(*) AS count FROM issues i WHERE ${where}`, values)?.count ?? 0

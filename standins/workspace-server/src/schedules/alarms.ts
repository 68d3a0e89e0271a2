import type { Records, Stored } from '../engine/records.ts'
import type { Store } from '../engine/store.ts'

/** A record that something happens to at a time. */
export interface Alarmed extends Stored {
  due_at?: string
}

/**
 * Rings for each record whose time has come, the earliest first, and answers how many milliseconds there are until the next one.
 * Ringing must move the time on or take it away.
 */
export function ringDue<T extends Alarmed>(
  store: Store,
  collection: Records<T>,
  ring: (record: T) => void,
): number | undefined {
  for (;;) {
    const next = store.db.get<{ id: string; at: string }>(
      `SELECT id, document ->> 'due_at' AS at FROM records WHERE kind = ? AND document ->> 'due_at' IS NOT NULL ORDER BY at LIMIT 1`,
      [collection.kind],
    )
    const record = next && collection.find(store, next.id)
    if (!record) return undefined
    const wait = Date.parse(next.at) - Date.parse(store.now())
    if (wait > 0) return wait
    store.commit(() => {
      ring(record)
      // Whatever did not happen must not happen for ever.
      const rung = collection.find(store, record.id)
      if (rung?.due_at === record.due_at) collection.update(store, { ...rung, due_at: undefined } as T, rung as T)
    })
  }
}

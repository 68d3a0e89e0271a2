import type { Records, Stored } from '../engine/records.ts'
import type { Store } from '../engine/store.ts'

/** A record for which something happens at a certain time. */
export interface Alarmed extends Stored {
  due_at?: string
}

/**
 * Calls `ring` for each due record, earliest first, and returns the milliseconds until the next one. `ring` must
 * change or remove the record's `due_at`.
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
      // Without this, a record that `ring` has not changed would be due forever.
      const rung = collection.find(store, record.id)
      if (rung?.due_at === record.due_at) collection.update(store, { ...rung, due_at: undefined } as T, rung as T)
    })
  }
}

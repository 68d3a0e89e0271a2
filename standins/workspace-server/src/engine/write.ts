import type { Call } from './call.ts'
import type { Collection, Stored } from './records.ts'
import { forbidden, gone, refuse } from './refusal.ts'
import type { Announcement } from './store.ts'
import type { Without } from './without.ts'

/** The author of a write: a member or an agent in a workspace, or a person writing their own record outside any workspace. */
export type Writer = Pick<Call, 'store'> & Partial<Call>

/** Sent to the author's whole workspace, unless it names its recipients. */
export type News = Omit<Announcement, 'actor'>

export interface Change<T extends Stored> {
  /** The workspace that the record must belong to. Absent for records outside workspaces. */
  workspaceId?: string
  may?: (held: T) => boolean
  /** The stored values that the caller expects. A difference is a conflict, and the response contains the current record. */
  expected?: Partial<T>
  /** Returns the changed fields. `undefined` removes a field. An empty object writes nothing. */
  fields: (held: T) => Partial<T>
  /** Something that belongs to the record has changed, even if none of its own fields has. */
  always?: boolean
  show?: (held: T) => unknown
  announce?: (next: T, held: T) => News[]
}

/**
 * All changes of stored records go through these functions. They check workspace, permission and expected values, increase the revision
 * and send the event.
 */
export function change<T extends Stored>(by: Writer, collection: Collection<T>, id: string, edit: Change<T>): T {
  const { store } = by
  return store.commit(() => {
    const held = collection.find(store, id)
    if (!held || (edit.workspaceId && held.workspace_id !== edit.workspaceId)) return gone(collection.noun)
    if (edit.may && !edit.may(held)) forbidden(`change this ${collection.noun}`)
    for (const [field, value] of Object.entries(edit.expected ?? {}))
      if (value !== undefined && held[field] !== value)
        refuse(409, `Someone else has changed this ${collection.noun} meanwhile.`, {
          code: 'revision_conflict',
          field,
          current: edit.show ? edit.show(held) : held,
        })
    const fields = edit.fields(held)
    const changed = Object.keys(fields).some((field) => !isSame(held[field], fields[field]))
    if (!changed && !edit.always) return held
    const next: T = { ...held, updated_at: store.now(), ...fields, revision: held.revision + 1 }
    for (const field of Object.keys(fields)) if (next[field] === undefined) delete next[field]
    collection.update(store, next, held)
    tell(by, edit.announce?.(next, held))
    return next
  })
}

export function insert<T extends Stored>(
  by: Writer,
  collection: Collection<T>,
  fields: Without<T, 'id' | 'revision' | 'created_at' | 'updated_at'> & { id?: string; created_at?: string },
  announce?: (record: T) => News[],
): T {
  const { store } = by
  return store.commit(() => {
    const now = store.now()
    const record = { id: store.newId(), created_at: now, updated_at: now, revision: 1, ...fields } as unknown as T
    for (const field of Object.keys(record)) if (record[field] === undefined) delete (record as Stored)[field]
    collection.insert(store, record)
    tell(by, announce?.(record))
    return record
  })
}

export function remove<T extends Stored>(
  by: Writer,
  collection: Collection<T>,
  id: string,
  rule: Pick<Change<T>, 'workspaceId' | 'may'> & {
    announce?: (held: T) => News[]
  },
): T {
  const { store } = by
  return store.commit(() => {
    const held = collection.find(store, id)
    if (!held || (rule.workspaceId && held.workspace_id !== rule.workspaceId)) return gone(collection.noun)
    if (rule.may && !rule.may(held)) forbidden(`delete this ${collection.noun}`)
    collection.remove(store, held)
    tell(by, rule.announce?.(held))
    return held
  })
}

/** Sends events with the author and, unless they name users, the workspace of `by`. */
export function tell(by: Writer, announcements: News[] = []): void {
  for (const announcement of announcements)
    by.store.announce({
      ...(by.actor && { actor: by.actor }),
      ...(by.workspace && !announcement.userIds && { workspaceId: by.workspace.id }),
      ...announcement,
    })
}

const isSame = (one: unknown, other: unknown) => one === other || JSON.stringify(one) === JSON.stringify(other)

import type { MemberRole } from '@quorvel/core/types/workspace.ts'
import { atLeast, type WorkspaceCall } from './call.ts'
import { type Fields, readFields } from './fields.ts'
import { type Records, records, type Stored } from './records.ts'
import { forbidden, gone, refuse } from './refusal.ts'
import { inWorkspace, type Route } from './routes.ts'
import { change, insert, remove } from './write.ts'

type Right<T> = MemberRole | ((call: WorkspaceCall, record?: T) => boolean)
type Operation = 'list' | 'get' | 'create' | 'patch' | 'delete' | 'archive' | 'restore'

export interface Description<T extends Stored> {
  /** The record's kind in storage. Events use it with "_id" appended. */
  kind: string
  /** The name used in error messages. Defaults to the kind. */
  noun?: string
  path: string
  /** The response field that holds the list, beside `total`. Without it, the response is the bare list. */
  list?: string
  fields: Fields
  /** Fields of a new record that the server sets. */
  given?: (call: WorkspaceCall) => Record<string, unknown>
  /** The combination of these fields must be unique among a workspace's active records. */
  unique?: string[]
  /** Records are private to the person who created them. */
  own?: boolean
  read?: Right<T>
  write?: Right<T>
  /** "label" sends label:created, label:updated and label:deleted. A name with a colon is used unchanged for all three. */
  event?: string
  /** Query parameters that filter the list by the field of the same name. */
  filters?: string[]
  /** Sort fields; a leading minus reverses the direction. Defaults to the order of creation. */
  order?: string
  /** Deleting archives the record. Lists omit archived records unless `include_archived=true`. */
  archives?: boolean
  /** Lists include archived records. */
  listsArchived?: boolean
  /** Maps a stored record to its response. */
  show?: (call: WorkspaceCall, record: T) => unknown
  /** Fields derived from the others. */
  prepare?: (call: WorkspaceCall, next: T) => Partial<T>
  /** Validates the record before it is stored. Throws to reject it. */
  check?: (call: WorkspaceCall, next: T, held?: T) => void
  /** Side effects of a write, in the same transaction. */
  after?: (call: WorkspaceCall, next: T, held?: T) => void
  /** The available operations. Defaults to all. */
  only?: Operation[]
}

export interface Table<T extends Stored> extends Records<T> {
  routes: Route[]
  show: (call: WorkspaceCall, record: T) => unknown
}

/** Defines a collection, with the routes that most collections need. */
export function table<T extends Stored = Stored>(description: Description<T>): Table<T> {
  const { kind, path, fields, only, read = 'guest', write = 'member' } = description
  const collection = records<T>(kind, description.noun ?? kind.replaceAll('_', ' '))
  const show = description.show ?? ((_: WorkspaceCall, record: T): unknown => record)
  const allows = (right: Right<T>, call: WorkspaceCall, held?: T) =>
    typeof right === 'function' ? right(call, held) : atLeast(call, right)

  function announce(verb: 'created' | 'updated' | 'deleted', record: T) {
    const { event } = description
    if (!event) return []
    const type = event.includes(':') ? event : `${event}:${verb}`
    const payload = event.includes(':') ? {} : { [`${kind}_id`]: record.id }
    return [{ type, payload, ...(description.own && { userIds: [record.owner_id ?? ''] }) }]
  }

  const place = (call: WorkspaceCall) => ({
    workspaceId: call.workspace.id,
    ...(description.own && { ownerId: call.userId }),
  })
  const mayRead = (call: WorkspaceCall, held: T) =>
    held.workspace_id === call.workspace.id &&
    (!description.own || held.owner_id === call.userId) &&
    allows(read, call, held)

  function checkUnique(call: WorkspaceCall, next: T) {
    const { unique } = description
    if (!unique) return
    const same = (value: unknown) => (typeof value === 'string' ? value.toLowerCase() : value)
    const taken = collection
      .list(call.store, { ...place(call), archived: false })
      .some((other) => other.id !== next.id && unique.every((field) => same(other[field]) === same(next[field])))
    if (taken)
      refuse(409, `There is already a ${collection.noun} with this ${unique[0]?.replaceAll('_', ' ')}.`, {
        code: 'name_taken',
      })
  }

  const edit = (call: WorkspaceCall, fieldsOf: (held: T) => Partial<T>, verb: 'updated' | 'deleted' = 'updated') => {
    const held = collection.find(call.store, call.params['id'] ?? '')
    if (!held || !mayRead(call, held)) return gone(collection.noun)
    const expected = call.body['expected_revision']
    return call.store.commit(() => {
      const changed = change<T>(call, collection, held.id, {
        workspaceId: call.workspace.id,
        may: (stored) => allows(write, call, stored),
        ...(typeof expected === 'number' && { expected: { revision: expected } as Partial<T> }),
        fields(stored) {
          const asked = fieldsOf(stored)
          const next = { ...asked, ...description.prepare?.(call, { ...stored, ...asked }) }
          const whole = { ...stored, ...next }
          if (!whole.archived_at) checkUnique(call, whole)
          description.check?.(call, whole, stored)
          return next
        },
        announce: (next) => announce(verb, next),
      })
      description.after?.(call, changed, held)
      return show(call, changed)
    })
  }

  const operations: Record<Operation, () => Route> = {
    list: () =>
      inWorkspace(`GET ${path}`, (call) => {
        const archived = description.listsArchived || call.query.get('include_archived') === 'true'
        const found = sorted(
          collection
            .list(call.store, { ...place(call), ...(!archived && { archived: false }) })
            .filter((held) => allows(read, call, held))
            .filter((held) =>
              (description.filters ?? []).every((key) => {
                const wanted = call.query.get(key)
                return !wanted || String(held[key]) === wanted
              }),
            ),
          description.order,
        ).map((held) => show(call, held))
        return description.list ? { [description.list]: found, total: found.length } : found
      }),
    get: () =>
      inWorkspace(`GET ${path}/:id`, (call) => {
        const held = collection.find(call.store, call.params['id'] ?? '')
        return held && mayRead(call, held) ? show(call, held) : gone(collection.noun)
      }),
    create: () =>
      inWorkspace(`POST ${path}`, (call) => {
        if (!allows(write, call)) forbidden(`create a ${collection.noun}`)
        return call.store.commit(() => {
          const asked = {
            ...readFields(fields, call.body, true),
            ...description.given?.(call),
            workspace_id: call.workspace.id,
            ...(description.own && { owner_id: call.userId }),
          } as unknown as T
          const next = { ...asked, ...description.prepare?.(call, asked) }
          checkUnique(call, next)
          description.check?.(call, next)
          const created = insert<T>(call, collection, next, (stored) => announce('created', stored))
          description.after?.(call, created)
          return show(call, created)
        })
      }),
    patch: () =>
      inWorkspace(`PATCH ${path}/:id`, (call) => edit(call, () => readFields(fields, call.body, false) as Partial<T>)),
    delete: () =>
      inWorkspace(`DELETE ${path}/:id`, (call) => {
        if (description.archives) {
          edit(call, () => ({ archived_at: call.store.now() }) as Partial<T>, 'deleted')
          return undefined
        }
        remove<T>(call, collection, call.params['id'] ?? '', {
          workspaceId: call.workspace.id,
          may: (held) => mayRead(call, held) && allows(write, call, held),
          announce: (held) => announce('deleted', held),
        })
        return undefined
      }),
    archive: () =>
      inWorkspace(`POST ${path}/:id/archive`, (call) =>
        edit(call, () => ({ archived_at: call.store.now() }) as Partial<T>),
      ),
    restore: () =>
      inWorkspace(`POST ${path}/:id/restore`, (call) => edit(call, () => ({ archived_at: undefined }) as Partial<T>)),
  }

  const usual: Operation[] = ['list', 'get', 'create', 'patch', 'delete']
  return {
    ...collection,
    show,
    routes: (only ?? (description.archives ? [...usual, 'archive', 'restore'] : usual)).map((name) =>
      operations[name](),
    ),
  }
}

function sorted<T extends Stored>(found: T[], order: string | undefined): T[] {
  if (!order) return found
  const sign = order.startsWith('-') ? -1 : 1
  const field = order.replace('-', '')
  return found.toSorted((one, other) => {
    const a = one[field] ?? ''
    const b = other[field] ?? ''
    return sign * (typeof a === 'string' && typeof b === 'string' ? a.localeCompare(b) : Number(a) - Number(b))
  })
}

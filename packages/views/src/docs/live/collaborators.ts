import { isRecord } from '@quorvel/core/lib/is-record.ts'

/** Another person or agent who has opened the text. */
export interface DocCollaborator {
  /** The client id of one of their windows, preferably of one with a caret. */
  key: number
  id: string
  name: string
  color: string
  kind: 'agent' | 'member'
  /** True if they have a caret in the text. */
  editing: boolean
}

// The colours of carets. They aren't design tokens, because they are sent to other clients, which can have another
// theme.
const COLORS = ['#2563eb', '#db2777', '#059669', '#d97706', '#7c3aed', '#0891b2', '#dc2626', '#4f46e5'] as const

/** The caret colour of a user, the same in every client. */
export function colorFor(id: string): string {
  let hash = 0
  // This hash must be the same in all clients. Otherwise a person would have different colours.
  for (const character of id) hash = (Math.imul(hash, 31) + character.charCodeAt(0)) | 0
  return COLORS[Math.abs(hash) % COLORS.length]!
}

/** Lists each person once, even with several windows. */
export function collaboratorsIn(states: ReadonlyMap<number, unknown>, ownKey: number): DocCollaborator[] {
  const found = new Map<string, DocCollaborator>()
  for (const [key, state] of states) {
    if (key === ownKey || !isRecord(state) || !isRecord(state['user'])) continue
    const { id, name, color, kind } = state['user']
    if (typeof id !== 'string' || typeof name !== 'string' || !id || !name) continue
    const identity = `${String(kind)}:${id}`
    const editing = Boolean(state['cursor'])
    const known = found.get(identity)
    if (!known)
      found.set(identity, {
        key,
        id,
        name,
        color: typeof color === 'string' && color ? color : colorFor(id),
        kind: kind === 'agent' ? 'agent' : 'member',
        editing,
      })
    else if (editing && !known.editing) Object.assign(known, { key, editing })
  }
  return [...found.values()]
}

import { isRecord } from '@quorvel/core/lib/is-record.ts'

/** Somebody else who has the text open. */
export interface DocCollaborator {
  /** Of the window that is shown for them, among those that they have open. */
  key: number
  id: string
  name: string
  color: string
  kind: 'agent' | 'member'
  /** Has a caret in the text. */
  editing: boolean
}

// Sent to everybody in the text, who may have another theme: no tokens.
const COLORS = ['#2563eb', '#db2777', '#059669', '#d97706', '#7c3aed', '#0891b2', '#dc2626', '#4f46e5'] as const

/** The colour of somebody's caret, the same in every window. */
export function colorFor(id: string): string {
  let hash = 0
  // Other clients count like this.
  for (const character of id) hash = (Math.imul(hash, 31) + character.charCodeAt(0)) | 0
  return COLORS[Math.abs(hash) % COLORS.length]!
}

/** Everybody once, however many windows they have open. */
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

import type { QueryClient } from '@tanstack/react-query'
import type { Issue } from '../../types/issue.ts'

const seen = new WeakMap<QueryClient, Map<string, number>>()

const nameOf = (ws: string, id: string) => `${ws} ${id}`

/** Higher than every revision: nothing that still shows the issue is current. */
const DELETED = Infinity

/** A copy without a revision gives way to any with one. */
export const isNewer = (revision: number | undefined, than: number | undefined): boolean =>
  revision !== undefined && (than === undefined || revision > than)

/** Remembers the highest revision that the server has told of an issue. */
export function noteRevision(client: QueryClient, ws: string, id: string, revision?: number): void {
  if (revision === undefined) return
  const revisions = seen.get(client) ?? new Map<string, number>()
  seen.set(client, revisions)
  const name = nameOf(ws, id)
  if (revision > (revisions.get(name) ?? -Infinity)) revisions.set(name, revision)
}

export const noteDeletion = (client: QueryClient, ws: string, id: string): void => noteRevision(client, ws, id, DELETED)

export const seenRevision = (client: QueryClient, ws: string, id: string): number | undefined =>
  seen.get(client)?.get(nameOf(ws, id))

export const isDeleted = (client: QueryClient, ws: string, id: string): boolean =>
  seenRevision(client, ws, id) === DELETED

/** A copy from before something that the server has told since: a read that an event overtook. */
export function isOutdated(client: QueryClient, ws: string, { id, revision }: Pick<Issue, 'id' | 'revision'>): boolean {
  const known = seenRevision(client, ws, id)
  return known !== undefined && (known === DELETED || (revision !== undefined && revision < known))
}

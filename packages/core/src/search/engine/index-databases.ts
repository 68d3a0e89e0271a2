/** Each local copy has a database of its own, named after its user and workspace. */
export const DB_PREFIX = 'quorvel-search-index'

export interface IndexOwner {
  userId: string
  workspaceId: string
}

export const indexTargetKey = ({ userId, workspaceId }: IndexOwner): string => `${userId}:${workspaceId}`

/** Also the name of the lock under which the copy is brought up to date. */
export const searchIndexDatabaseName = (userId: string, workspaceId: string): string =>
  `${DB_PREFIX}:${userId}:${workspaceId}`

function parseSearchIndexDatabaseName(name: string): IndexOwner | null {
  const [prefix, userId, workspaceId, ...rest] = name.split(':')
  return prefix === DB_PREFIX && userId && workspaceId && rest.length === 0 ? { userId, workspaceId } : null
}

/** While another page holds the database open, this waits: the page closes it when it hears of the deletion. */
export const deleteDatabase = (name: string): Promise<void> =>
  new Promise((resolve, reject) => {
    const request = indexedDB.deleteDatabase(name)
    request.addEventListener('success', () => resolve())
    request.addEventListener('error', () => reject(request.error ?? new Error('The search index could not be deleted')))
  })

/** Deletes the chosen copies, and every database of ours whose name says nothing. Never fails. */
export async function deleteSearchIndexDatabases(shouldDelete: (owner: IndexOwner) => boolean): Promise<void> {
  if (typeof indexedDB === 'undefined' || typeof indexedDB.databases !== 'function') return
  const databases = await indexedDB.databases().catch(() => [])
  const names = databases.flatMap(({ name }) => (name?.startsWith(`${DB_PREFIX}:`) ? [name] : []))
  const chosen = names.filter((name) => {
    const owner = parseSearchIndexDatabaseName(name)
    return !owner || shouldDelete(owner)
  })
  await Promise.allSettled(chosen.map(deleteDatabase))
}

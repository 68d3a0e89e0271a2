/** Each local index has its own database, named after its user and workspace. */
export const DB_PREFIX = 'quorvel-search-index'

export interface IndexOwner {
  userId: string
  workspaceId: string
}

export const indexTargetKey = ({ userId, workspaceId }: IndexOwner): string => `${userId}:${workspaceId}`

/** The name of an index's database, and of the lock that is held while it is synchronised. */
export const searchIndexDatabaseName = (userId: string, workspaceId: string): string =>
  `${DB_PREFIX}:${userId}:${workspaceId}`

function parseSearchIndexDatabaseName(name: string): IndexOwner | null {
  const [prefix, userId, workspaceId, ...rest] = name.split(':')
  return prefix === DB_PREFIX && userId && workspaceId && rest.length === 0 ? { userId, workspaceId } : null
}

/** Waits until other pages have closed the database. They do so when they receive its "versionchange" event. */
export const deleteDatabase = (name: string): Promise<void> =>
  new Promise((resolve, reject) => {
    const request = indexedDB.deleteDatabase(name)
    request.addEventListener('success', () => resolve())
    request.addEventListener('error', () => reject(request.error ?? new Error('The search index could not be deleted')))
  })

/** Deletes the selected databases, and those of this application whose name can't be parsed. Never rejects. */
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

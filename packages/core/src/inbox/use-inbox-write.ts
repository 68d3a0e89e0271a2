import { type QueryClient, type QueryKey, useQueryClient } from '@tanstack/react-query'
import { entriesUnder } from '../cache/entries-under.ts'
import { interruptFetches, readEntry } from '../cache/entries.ts'
import { mapSame } from '../cache/map-same.ts'
import { overwrite, type Overwritten, restoreOverwritten } from '../cache/overwritten.ts'
import { useWorkspaceMutation } from '../platform/use-workspace-mutation.ts'
import { useWorkspaceId } from '../platform/workspace-identity.ts'
import type { InboxItem, SnoozedInboxEntry } from '../types/inbox.ts'
import { refreshInboxAfterWrite } from './cache/appliers.ts'
import { mapArchivedInboxCache } from './cache/patch-lists.ts'
import { snoozedEntries } from './cached-inbox-items.ts'
import { inboxKeys, inboxWriteMutationKey } from './keys.ts'

/** What a mutation uses to update the cached inbox lists before the server has responded. */
interface InboxChange {
  cache: QueryClient
  ws: string
  /** Changes the notifications for which `isMeant` returns true, in all cache entries under these keys. */
  items: (families: readonly QueryKey[], isMeant: (item: InboxItem) => boolean, fields: Partial<InboxItem>) => void
  /** Does nothing if the list isn't cached, because a list with only one entry would look complete. */
  snoozed: (change: (entries: SnoozedInboxEntry[]) => SnoozedInboxEntry[]) => void
}

const changeInbox = (cache: QueryClient, ws: string, overwritten: Overwritten[]): InboxChange => ({
  cache,
  ws,
  items(families, isMeant, fields) {
    for (const { queryKey, state } of families.flatMap((family) => entriesUnder(cache, family))) {
      const next = mapArchivedInboxCache(state.data, (items) =>
        mapSame(items, (item) => (isMeant(item) ? { ...item, ...fields } : item)),
      )
      overwrite(cache, queryKey, next, overwritten)
    }
  },
  snoozed(change) {
    const key = inboxKeys.snoozed(ws)
    if (readEntry(cache, key) !== undefined) overwrite(cache, key, change(snoozedEntries(cache, ws)), overwritten)
  },
})

export interface InboxWrite<Variables, Answer = unknown> {
  mutationFn: (variables: Variables) => Promise<Answer>
  /** The cache keys whose running fetches must be cancelled, because their responses would revert the change. */
  families: (ws: string) => QueryKey[]
  change: (change: InboxChange, variables: Variables) => void
  onSuccess?: (variables: Variables) => void
  onError?: (error: Error, variables: Variables) => void
  /** Refetches additional data afterwards. */
  refreshMore?: (cache: QueryClient, ws: string) => void
}

/** An optimistic write of notifications. It is rolled back on failure, and the lists are refetched in either case. */
export function useInboxWrite<Variables = void, Answer = unknown>(write: InboxWrite<Variables, Answer>) {
  const cache = useQueryClient()
  const ws = useWorkspaceId()
  return useWorkspaceMutation<Answer, Error, Variables, Overwritten[]>({
    mutationKey: inboxWriteMutationKey(ws),
    mutationFn: write.mutationFn,
    onMutate(variables) {
      interruptFetches(cache, write.families(ws)) // `onSettled` refetches them.
      const overwritten: Overwritten[] = []
      write.change(changeInbox(cache, ws, overwritten), variables)
      return overwritten
    },
    onSuccess: (_answer, variables) => write.onSuccess?.(variables),
    onError(error, variables, overwritten) {
      restoreOverwritten(cache, overwritten ?? [])
      write.onError?.(error, variables)
    },
    onSettled() {
      refreshInboxAfterWrite(cache, ws)
      write.refreshMore?.(cache, ws)
    },
  })
}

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

/** What a write shows before the server has answered. */
interface InboxChange {
  cache: QueryClient
  ws: string
  /** Changes the notifications for which `isMeant` holds, in every entry under these keys. */
  items: (families: readonly QueryKey[], isMeant: (item: InboxItem) => boolean, fields: Partial<InboxItem>) => void
  /** Does nothing to a list that was never read: one entry would pass for the whole of it. */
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
  /** The entries whose running reads would take the change back. */
  families: (ws: string) => QueryKey[]
  change: (change: InboxChange, variables: Variables) => void
  onSuccess?: (variables: Variables) => void
  onError?: (error: Error, variables: Variables) => void
  /** What else is read again afterwards. */
  refreshMore?: (cache: QueryClient, ws: string) => void
}

/** A write of notifications that shows at once, is taken back if it fails, and ends with the server's word either way. */
export function useInboxWrite<Variables = void, Answer = unknown>(write: InboxWrite<Variables, Answer>) {
  const cache = useQueryClient()
  const ws = useWorkspaceId()
  return useWorkspaceMutation<Answer, Error, Variables, Overwritten[]>({
    mutationKey: inboxWriteMutationKey(ws),
    mutationFn: write.mutationFn,
    onMutate(variables) {
      interruptFetches(cache, write.families(ws)) // They are read again at the end.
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

import { useQueryClient, type QueryClient } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import { inRefreshBatch, interruptFetches, refresh } from '../cache/entries.ts'
import { issueEntryIndex } from '../issues/cache/entry-index.ts'
import { patchIssueProperties } from '../issues/cache/issue-patches.ts'
import { addPendingWrite, underPendingWrites } from '../issues/cache/pending-writes.ts'
import { invalidateIssueOwnerProjections } from '../issues/cache/revisions.ts'
import { issueKeys, issuePropertiesMutationKey } from '../issues/keys.ts'
import { onIssuePropertiesChanged } from '../issues/realtime/facet-appliers.ts'
import { isSameValue } from '../lib/is-same-value.ts'
import { omit } from '../lib/omit.ts'
import { useWorkspaceMutation } from '../platform/use-workspace-mutation.ts'
import { useWorkspaceId } from '../platform/workspace-identity.ts'
import { propertyKeys } from './keys.ts'

type Bag = Record<string, unknown>

interface PropertyOfIssue {
  issueId: string
  propertyId: string
}

/** All custom values of an issue, from its own cache entry or else from a list that contains it. */
export function readIssueProperties(cache: QueryClient, ws: string, issueId: string): Bag | undefined {
  const entries = issueEntryIndex(cache).holding(ws, issueId)
  const [own] = entries.filter(({ shape }) => shape.kind === 'detail')
  const entry = own ?? entries[0]
  const copy = entry?.shape.copies(entry.query.state.data).find(({ id }) => id === issueId)
  return copy && (copy.properties ?? {})
}

/** Restores only this value. Other values and waiting writes stay. */
function rollbackSingleKey(cache: QueryClient, ws: string, write: PropertyOfIssue, before?: Bag) {
  const { issueId, propertyId } = write
  if (!before) {
    refresh(cache, issueKeys.detail(ws, issueId))
    return
  }
  const others = omit(readIssueProperties(cache, ws, issueId) ?? {}, [propertyId])
  const had = propertyId in before ? { [propertyId]: before[propertyId] } : {}
  const { properties } = underPendingWrites(cache, ws, issueId, { properties: { ...others, ...had } })
  patchIssueProperties(cache, ws, issueId, properties)
}

/**
 * Updates the cache at once. Sends the requests one after the other, so that the last change also reaches the server
 * last. Callers must show failures.
 */
function usePropertyWrite<Variables extends PropertyOfIssue>(
  send: (variables: Variables) => ReturnType<typeof api.setIssueProperty>,
  change: (bag: Bag, variables: Variables) => Bag,
) {
  const cache = useQueryClient()
  const ws = useWorkspaceId()
  const mutationKey = issuePropertiesMutationKey(ws)
  return useWorkspaceMutation({
    mutationKey,
    scope: { id: mutationKey.join(':') },
    mutationFn: send,
    onMutate(variables) {
      const { issueId } = variables
      const { detail, list, flatAll, childrenAll, childrenByParentsAll, tableAll } = issueKeys
      const reads = interruptFetches(cache, [
        detail(ws, issueId),
        ...[list, flatAll, childrenAll, childrenByParentsAll, tableAll].map((family) => family(ws)),
      ])
      const before = readIssueProperties(cache, ws, issueId)
      patchIssueProperties(cache, ws, issueId, change(before ?? {}, variables))
      const endPending = addPendingWrite(cache, ws, issueId, (said) => {
        const properties = said.properties && change(said.properties, variables)
        return isSameValue(properties, said.properties) ? said : { ...said, properties }
      })
      return { before, reads, endPending }
    },
    onSuccess({ properties, issue_revision: revision }, { issueId }, { endPending }) {
      if (endPending()) invalidateIssueOwnerProjections(cache, ws, issueId)
      onIssuePropertiesChanged(cache, ws, issueId, properties ?? {}, revision)
    },
    onError(_error, variables, write) {
      write?.endPending()
      if (write) rollbackSingleKey(cache, ws, variables, write.before)
    },
    onSettled: (_answer, error, { issueId }, write) =>
      inRefreshBatch(
        cache,
        () => {
          write?.reads.resume()
          const pending = cache
            .getMutationCache()
            .findAll({ mutationKey, status: 'pending' })
            .filter(({ state }) => (state.variables as PropertyOfIssue).issueId === issueId)
          // This mutation itself still counts as pending.
          if (pending.length > 1) return
          // If two changes of one property fail, undoing the second restores the value of the first, which was never
          // saved. So the lists are refetched.
          if (error) invalidateIssueOwnerProjections(cache, ws, issueId)
          refresh(cache, issueKeys.detail(ws, issueId))
          refresh(cache, propertyKeys.all(ws))
        },
        { atOnce: true },
      ),
  })
}

export const useSetIssueProperty = () =>
  usePropertyWrite(
    ({ issueId, propertyId, value }: PropertyOfIssue & { value: unknown }) =>
      api.setIssueProperty(issueId, propertyId, value),
    (bag, { propertyId, value }) => ({ ...bag, [propertyId]: value }),
  )

export const useUnsetIssueProperty = () =>
  usePropertyWrite(
    ({ issueId, propertyId }: PropertyOfIssue) => api.unsetIssueProperty(issueId, propertyId),
    (bag, { propertyId }) => omit(bag, [propertyId]),
  )

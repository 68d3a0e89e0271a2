import type { QueryClient } from '@tanstack/react-query'
import { lookForLostAnswers } from '../api/lost-answers.ts'
import { wordlessFailure } from '../api/wordless-failure.ts'
import { inRefreshBatch, refresh } from '../cache/entries.ts'
import { forgetRevisions } from '../issues/cache/revisions.ts'
import { getCurrentWsId } from '../platform/workspace-identity.ts'
import { families } from './families.ts'

/**
 * Refetches all data that a missed event may have changed, and all queries that failed because the server couldn't be
 * reached or gave no usable response.
 */
export function invalidateWorkspaceScopedQueries(cache: QueryClient): void {
  const ws = getCurrentWsId()
  forgetRevisions(cache)
  inRefreshBatch(cache, () => {
    for (const { inWorkspace, everywhere } of families)
      for (const key of [...((ws && inWorkspace?.(ws)) || []), ...(everywhere ?? [])]) refresh(cache, key)
    // Failed queries are searched separately, because some, such as those for files and usage, belong to no event
    // family.
    for (const { queryKey, state } of cache.getQueryCache().getAll())
      if (wordlessFailure(state.error)) refresh(cache, queryKey, { exact: true })
  })
  void lookForLostAnswers()
}

const followed = new WeakSet<QueryClient>()

/** Refetches the data of a workspace to which the window has returned, because events were missed in the meantime. */
export function catchUpWithNewConnection(cache: QueryClient): void {
  if (followed.has(cache)) invalidateWorkspaceScopedQueries(cache)
  followed.add(cache)
}

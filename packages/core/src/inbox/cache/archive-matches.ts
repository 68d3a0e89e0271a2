import type { QueryClient } from '@tanstack/react-query'
import { refreshAndWait } from '../../cache/refresh-and-wait.ts'
import { inboxKeys } from '../keys.ts'

/** Refetches the archive, because only the server can apply its filters. */
export const refreshArchivedInboxMatches = (cache: QueryClient, ws: string): Promise<void> =>
  refreshAndWait(cache, [inboxKeys.archived(ws), inboxKeys.facets(ws)])

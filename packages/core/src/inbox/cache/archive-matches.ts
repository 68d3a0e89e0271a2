import type { QueryClient } from '@tanstack/react-query'
import { refreshAndWait } from '../../cache/refresh-and-wait.ts'
import { inboxKeys } from '../keys.ts'

/** The server decides what the archive's filters match, and counts it. */
export const refreshArchivedInboxMatches = (cache: QueryClient, ws: string): Promise<void> =>
  refreshAndWait(cache, [inboxKeys.archived(ws), inboxKeys.facets(ws)])

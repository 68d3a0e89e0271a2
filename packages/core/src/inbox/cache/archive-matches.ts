import type { QueryClient } from '@tanstack/react-query'
import { refresh } from '../../cache/entries.ts'
import { inboxKeys } from '../keys.ts'

/** The server decides what the archive's filters match, and counts it. */
export function refreshArchivedInboxMatches(cache: QueryClient, ws: string): void {
  refresh(cache, inboxKeys.archived(ws))
  refresh(cache, inboxKeys.facets(ws))
}

import type { QueryClient } from '@tanstack/react-query'
import { refresh } from '../cache/entries.ts'

/** Keys of the queries for the current work of a squad's members and for its recent issues. */
export const squadMemberStatusKeys = {
  all: (ws: string) => ['squad-member-status', ws] as const,
  of: (ws: string, squadId: string) => ['squad-member-status', ws, squadId] as const,
  recentWork: (ws: string, squadId: string) => ['squad-member-status', ws, squadId, 'recent-work'] as const,
}

export function invalidateSquadMemberStatusQueries(cache: QueryClient, ws: string): void {
  refresh(cache, squadMemberStatusKeys.all(ws))
}

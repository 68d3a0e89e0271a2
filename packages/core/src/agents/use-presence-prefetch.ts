import { useQuery } from '@tanstack/react-query'
import { squadListOptions } from '../squads/squad-list.ts'
import { useWorkspacePresenceMap } from './use-agent-presence.ts'

const nothing = () => null

/** Keeps the data of presence dots and agent cards in the cache, so that they render without a loading state. */
export function useWorkspacePresencePrefetch(ws: string): void {
  useWorkspacePresenceMap(ws)
  useQuery({ ...squadListOptions(ws), select: nothing })
}

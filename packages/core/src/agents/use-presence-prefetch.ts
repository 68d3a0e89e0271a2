import { useQuery } from '@tanstack/react-query'
import { squadListOptions } from '../squads/squad-list.ts'
import { useWorkspacePresenceMap } from './use-agent-presence.ts'

const nothing = () => null

/** Keeps what dots and cards read loaded, so that they are drawn without waiting. */
export function useWorkspacePresencePrefetch(ws: string): void {
  useWorkspacePresenceMap(ws)
  useQuery({ ...squadListOptions(ws), select: nothing })
}

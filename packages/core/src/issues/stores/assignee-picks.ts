import { useCallback } from 'react'
import { useAuthStore } from '../../auth/auth-store.ts'
import { createDeviceStore } from '../../platform/device-store.ts'
import { useWorkspaceId } from '../../platform/workspace-identity.ts'
import { ISSUE_PROPERTY_ACTOR_KINDS, type IssuePropertyActorKind } from '../../types/actor.ts'
import { actorValue } from '../filters/actor-value.ts'

export type AssigneeType = IssuePropertyActorKind

export interface AssigneePick {
  type: AssigneeType
  /** The user id of a member. */
  id: string
}

export interface RankedPick extends AssigneePick {
  count: number
}

type Picks = Partial<Record<string, AssigneePick[]>>

interface AssigneePicksState {
  /** By user and workspace, latest last. */
  picks: Picks
  recordPick: (userId: string, workspaceId: string, pick: AssigneePick) => void
}

const STORAGE_KEY = 'quorvel_assignee_picks'
/** Older picks are dropped, because they say little about current collaborators. */
const KEPT_PICKS = 100
const noPicks: AssigneePick[] = []

const queueOf = (userId: string, workspaceId: string) => `${userId}:${workspaceId}`

const isPick = (value: unknown): value is AssigneePick => {
  const { type, id } = (value ?? {}) as Partial<AssigneePick>
  return typeof id === 'string' && ISSUE_PROPERTY_ACTOR_KINDS.some((known) => known === type)
}

function readPicks(stored: unknown): Picks {
  const picks = (stored as Partial<AssigneePicksState> | undefined)?.picks ?? {}
  return Object.fromEntries(
    Object.entries(picks).map(([queue, entries]) => [queue, Array.isArray(entries) ? entries.filter(isPick) : []]),
  )
}

/** The assignees that people have picked on this device, used to suggest frequent ones first. */
export const useAssigneePicksStore = createDeviceStore<AssigneePicksState>(
  (set) => ({
    picks: {},
    recordPick: (userId, workspaceId, { type, id }) =>
      set(({ picks }) => {
        const queue = queueOf(userId, workspaceId)
        return { picks: { ...picks, [queue]: [...(picks[queue] ?? []), { type, id }].slice(-KEPT_PICKS) } }
      }),
  }),
  {
    name: STORAGE_KEY,
    partialize: ({ picks }) => ({ picks }),
    merge: (stored, current) => ({ ...current, picks: readPicks(stored) }),
  },
)

export const selectAssigneePicks =
  (userId: string, workspaceId: string) =>
  ({ picks }: AssigneePicksState): AssigneePick[] =>
    picks[queueOf(userId, workspaceId)] ?? noPicks

/** Sorts picked assignees by frequency. Ties are sorted by the latest pick. */
export function rankAssigneePicks(picks: readonly AssigneePick[]): RankedPick[] {
  const ranked = new Map<string, RankedPick & { last: number }>()
  for (const [at, { type, id }] of picks.entries()) {
    const key = actorValue({ type, id })
    ranked.set(key, { type, id, count: (ranked.get(key)?.count ?? 0) + 1, last: at })
  }
  return [...ranked.values()]
    .toSorted((a, b) => b.count - a.count || b.last - a.last)
    .map(({ type, id, count }) => ({ type, id, count }))
}

/** Returns a function that records a picked assignee. For code that assigns issues without the assignee picker. */
export function useRecordAssigneePick(): (type: AssigneeType, id: string) => void {
  const userId = useAuthStore((state) => state.user?.id)
  const ws = useWorkspaceId()
  const recordPick = useAssigneePicksStore((state) => state.recordPick)
  return useCallback(
    (type, id) => {
      if (userId && ws) recordPick(userId, ws, { type, id })
    },
    [userId, ws, recordPick],
  )
}

import { queryOptions, useQuery } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import { useAuthStore } from '../auth/auth-store.ts'
import type { Member, MemberRole } from '../types/workspace.ts'
import { workspaceKeys } from './keys.ts'

/** Without a workspace nothing is asked. */
export const memberListOptions = (ws: string) =>
  queryOptions({ queryKey: workspaceKeys.members(ws), queryFn: () => api.listMembers(ws), enabled: ws !== '' })

export interface CurrentMember {
  /** Null when nobody is signed in. */
  userId: string | null
  /** Null for somebody who is no member, and until the members have arrived. */
  role: MemberRole | null
  member: Member | undefined
  /** Until the members have arrived, or their first read has failed. */
  isLoading: boolean
}

/** The signed-in person as a member of a workspace. */
export function useCurrentMember(ws: string | null): CurrentMember {
  const userId = useAuthStore((state) => state.user?.id) ?? null
  const asked = userId ? (ws ?? '') : ''
  const { data: member, isFetched } = useQuery({
    ...memberListOptions(asked),
    select: (members) => members.find((candidate) => candidate.user_id === userId),
  })
  return { userId, role: member?.role ?? null, member, isLoading: asked !== '' && !isFetched }
}

/** Whether the signed-in user only visits: guests see chosen projects and get no events. */
export const useIsGuest = (ws: string | null): boolean => useCurrentMember(ws).role === 'guest'

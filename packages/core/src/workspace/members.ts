import { queryOptions, useQuery } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import { useAuthStore } from '../auth/auth-store.ts'
import type { Member, MemberRole } from '../types/workspace.ts'
import { workspaceKeys } from './keys.ts'

/** The members of a workspace. Sends no request if `ws` is empty. */
export const memberListOptions = (ws: string) =>
  queryOptions({ queryKey: workspaceKeys.members(ws), queryFn: () => api.listMembers(ws), enabled: ws !== '' })

export interface CurrentMember {
  /** The id of the signed-in user. Null if nobody is signed in. */
  userId: string | null
  /** The user's role in the workspace. Null if the user isn't a member, and while the members are loading. */
  role: MemberRole | null
  member: Member | undefined
  /** True until the members have loaded or failed to load. */
  isLoading: boolean
}

/** The signed-in user's membership in a workspace. */
export function useCurrentMember(ws: string | null): CurrentMember {
  const userId = useAuthStore((state) => state.user?.id) ?? null
  const asked = userId ? (ws ?? '') : ''
  const { data: member, isFetched } = useQuery({
    ...memberListOptions(asked),
    select: (members) => members.find((candidate) => candidate.user_id === userId),
  })
  return { userId, role: member?.role ?? null, member, isLoading: asked !== '' && !isFetched }
}

/** Whether the signed-in user is a guest. Guests only see selected projects and receive no events. */
export const useIsGuest = (ws: string | null): boolean => useCurrentMember(ws).role === 'guest'

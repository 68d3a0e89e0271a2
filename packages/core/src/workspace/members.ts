import { queryOptions, useQuery } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import { useAuthStore } from '../auth/auth-store.ts'
import { workspaceKeys } from './keys.ts'

/** Without a workspace nothing is asked. */
export const memberListOptions = (ws: string) =>
  queryOptions({ queryKey: workspaceKeys.members(ws), queryFn: () => api.listMembers(ws), enabled: ws !== '' })

/** Whether the signed-in user only visits: guests see chosen projects and get no events. */
export function useIsGuest(ws: string | null): boolean {
  const userId = useAuthStore((state) => state.user?.id)
  const { data: isGuest = false } = useQuery({
    ...memberListOptions(userId ? (ws ?? '') : ''),
    select: (members) => members.some((member) => member.user_id === userId && member.role === 'guest'),
  })
  return isGuest
}

import { useQueryClient } from '@tanstack/react-query'
import { myInvitationListOptions } from '@quorvel/core/workspace/my-invitations.ts'
import { useHasOnboarded } from '@quorvel/views/onboarding/use-has-onboarded.ts'
import { useEffect } from 'react'
import { useWindowOverlayStore, type WindowOverlayState } from './window-overlay-store.ts'

/** Opens onboarding, the invitations or the form for a workspace, for users who need them before they can work. */
export function useOverlayPolicy(userId: string | undefined, workspaceCount: number | undefined): void {
  const queryClient = useQueryClient()
  const hasOnboarded = useHasOnboarded()

  useEffect(() => {
    const isOpen = () => useWindowOverlayStore.getState().overlay !== null
    const open = (overlay: WindowOverlayState) => useWindowOverlayStore.getState().open(overlay)
    if (userId === undefined || workspaceCount === undefined || isOpen()) return undefined
    if (hasOnboarded) {
      if (workspaceCount === 0) open({ type: 'new-workspace' })
      return undefined
    }

    let isSuperseded = false
    // A user without a workspace receives no realtime events, so the cached list may be out of date.
    void queryClient
      .fetchQuery({ ...myInvitationListOptions(), staleTime: 0 })
      .catch(() => [])
      .then((invitations) => {
        if (isSuperseded || isOpen()) return
        open({ type: invitations.length === 0 ? 'onboarding' : 'invitations' })
      })
    return () => {
      isSuperseded = true
    }
  }, [queryClient, userId, workspaceCount, hasOnboarded])
}

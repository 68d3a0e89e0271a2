/*
 * Provides the mutations that accept and decline a workspace invitation. Accepting joins the
 * workspace, completes onboarding if that is still open, loads the workspace list again and then
 * opens the issues of the joined workspace.
 */
import { api } from '@quorvel/core/api/client.ts'
import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { refresh } from '@quorvel/core/cache/entries.ts'
import { completeOnboarding } from '@quorvel/core/onboarding/questionnaire.ts'
import { workspaceScoped } from '@quorvel/core/paths/workspace-paths.ts'
import type { Invitation } from '@quorvel/core/types/workspace.ts'
import { workspaceKeys } from '@quorvel/core/workspace/keys.ts'
import { workspaceListOptions } from '@quorvel/core/workspace/workspace-list.ts'
import { useMutation, useQueryClient } from '@tanstack/react-query'
import { useNavigationActions } from '../navigation/navigation-context.tsx'
import { useHasOnboarded } from './use-has-onboarded.ts'

export function useInvitationActions() {
  const client = useQueryClient()
  const hasOnboarded = useHasOnboarded()
  const { push } = useNavigationActions()
  const accept = useMutation({
    mutationFn: async (invitation: Invitation) => {
      await api.acceptInvitation(invitation.id)
      // The invitation is already accepted here, so a failure to complete onboarding is answered
      // by reloading the user instead of failing the whole mutation.
      if (!hasOnboarded)
        await completeOnboarding('invite_accept', invitation.workspace_id).catch(() =>
          useAuthStore.getState().refreshMe(),
        )
      // A request sent before the join would return a list without the new workspace.
      await client.cancelQueries({ queryKey: workspaceKeys.list() })
      // A staleTime of 0 makes this ignore a cached list from before the join. The result is what
      // onSuccess receives.
      return client.fetchQuery({ ...workspaceListOptions(), staleTime: 0 })
    },
    onSuccess: (workspaces, { workspace_id }) => {
      // The slug for the path comes from the new list. If the workspace is not in it, the user
      // stays where they are.
      const joined = workspaces.find(({ id }) => id === workspace_id)
      if (joined) push(workspaceScoped(joined.slug).issues())
    },
    // Also runs after an error, for example when the join worked but loading the list did not.
    onSettled: () => {
      refresh(client, workspaceKeys.myInvitations())
      refresh(client, workspaceKeys.list())
    },
  })
  const decline = useMutation({
    mutationFn: ({ id }: Invitation) => api.declineInvitation(id),
    onSettled: () => refresh(client, workspaceKeys.myInvitations()),
  })
  return { accept, decline }
}

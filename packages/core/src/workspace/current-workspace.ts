/*
 * Finds the current workspace in the workspace list, so it shares that list's query.
 */
import { useQuery } from '@tanstack/react-query'
import { useWorkspaceId } from '../platform/workspace-identity.ts'
import type { Workspace } from '../types/workspace.ts'
import { workspaceListOptions } from './workspace-list.ts'

/** The record of the current workspace. */
export function useCurrentWorkspace(): Workspace | undefined {
  const current = useWorkspaceId()
  const { data } = useQuery({
    ...workspaceListOptions(),
    // Gives undefined if the list has no workspace with this id.
    select: (workspaces) => workspaces.find(({ id }) => id === current),
  })
  return data
}

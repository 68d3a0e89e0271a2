import { setCurrentWorkspace } from '../platform/workspace-identity.ts'

const beingDeleted = new Set<string>()

/** This page is deleting the workspace, and cleans up after it by itself. */
export const isWorkspaceDeletePending = (ws: string): boolean => beingDeleted.has(ws)
export const markWorkspaceDeletePending = (ws: string): void => void beingDeleted.add(ws)
export const unmarkWorkspaceDeletePending = (ws: string): void => void beingDeleted.delete(ws)

/** Moves the window off a workspace that the user can't reach any more. Its content opens another one once the list lacks this one. */
export function relocateAfterWorkspaceLoss(_ws: string): void {
  setCurrentWorkspace(null, null)
}

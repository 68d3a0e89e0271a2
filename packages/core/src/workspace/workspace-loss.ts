import { setCurrentWorkspace } from '../platform/workspace-identity.ts'

const beingDeleted = new Set<string>()

/** Whether this page is deleting the workspace. It then does the cleanup itself, so events must be ignored. */
export const isWorkspaceDeletePending = (ws: string): boolean => beingDeleted.has(ws)
export const markWorkspaceDeletePending = (ws: string): void => void beingDeleted.add(ws)
export const unmarkWorkspaceDeletePending = (ws: string): void => void beingDeleted.delete(ws)

/**
 * Clears the current workspace after the user has lost access to it. The window then opens another one from the cached
 * list.
 */
export function relocateAfterWorkspaceLoss(_ws: string): void {
  setCurrentWorkspace(null, null)
}

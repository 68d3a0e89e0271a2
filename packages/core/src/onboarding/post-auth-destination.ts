/*
 * Picks the landing URL: onboarding until it is done, even with workspaces, then the first
 * workspace's issues or workspace creation.
 */
import { paths, workspaceScoped } from '../paths/workspace-paths.ts'
import type { Workspace } from '../types/workspace.ts'

export function resolvePostAuthDestination(workspaces: readonly Workspace[], hasOnboarded: boolean): string {
  if (!hasOnboarded) return paths.onboarding()
  const [first] = workspaces
  return first ? workspaceScoped(first.slug).issues() : paths.newWorkspace()
}

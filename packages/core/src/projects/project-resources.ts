import type { ProjectResource } from '../types/project.ts'

/** How agents use a folder on a machine: directly, or through a separate git worktree for each run. */
export type LocalDirectoryMode = 'in_place' | 'worktree'
/** Why runs can't have separate worktrees. */
export type WorktreeObstacle = 'not_git' | 'server_outdated'

export const isGithubRef = ({ resource_type: type }: Pick<ProjectResource, 'resource_type'>) => type === 'github_repo'
export const isLocalDirectoryRef = ({ resource_type: type }: Pick<ProjectResource, 'resource_type'>) =>
  type === 'local_directory'

export const executionModeOf = ({ resource_ref: ref }: Pick<ProjectResource, 'resource_ref'>): LocalDirectoryMode =>
  ref.execution_mode === 'worktree' ? 'worktree' : 'in_place'

/** Whether the server accepts the text as a repository: a URL with a scheme, or git's short form `[user@]host:path`. */
export function looksLikeRepoUrl(input: string): boolean {
  const text = input.trim()
  if (text.includes('://')) return true
  const [colon, at] = [text.indexOf(':'), text.indexOf('@')]
  if (/\s/.test(text) || colon <= 0 || colon === text.length - 1) return false
  return at < colon - 1
}

/**
 * Returns why runs can't have separate worktrees of a folder, or undefined if they can. `isGitRepo` is undefined if the
 * folder hasn't been checked.
 */
export function worktreeUnavailableReason(
  isGitRepo: boolean | undefined,
  serverValidatesWorktree: boolean,
): WorktreeObstacle | undefined {
  if (isGitRepo === false) return 'not_git'
  return serverValidatesWorktree ? undefined : 'server_outdated'
}

/**
 * The initial mode for a new folder. The machine's announced features only affect this default, because the server
 * validates each write.
 */
export const preselectedMode = (
  isGitRepo: boolean,
  serverValidatesWorktree: boolean,
  machineAdvertisesWorktree: boolean,
): LocalDirectoryMode => (isGitRepo && serverValidatesWorktree && machineAdvertisesWorktree ? 'worktree' : 'in_place')

interface LocalDirectoryRefInput {
  localPath: string
  daemonId: string
  label: string
  mode: LocalDirectoryMode
}

export const buildLocalDirectoryResourceRef = ({ localPath, daemonId, label, mode }: LocalDirectoryRefInput) => ({
  local_path: localPath,
  daemon_id: daemonId,
  ...(label && { label }),
  execution_mode: mode,
})

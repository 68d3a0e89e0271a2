import type { ProjectResource } from '../types/project.ts'

/** How agents use a folder on somebody's machine: the folder itself, or a copy of its repository for each run. */
export type LocalDirectoryMode = 'in_place' | 'worktree'
/** Why runs can't have copies of their own. */
export type WorktreeObstacle = 'not_git' | 'server_outdated'

export const isGithubRef = ({ resource_type: type }: Pick<ProjectResource, 'resource_type'>) => type === 'github_repo'
export const isLocalDirectoryRef = ({ resource_type: type }: Pick<ProjectResource, 'resource_type'>) =>
  type === 'local_directory'

export const executionModeOf = ({ resource_ref: ref }: Pick<ProjectResource, 'resource_ref'>): LocalDirectoryMode =>
  ref.execution_mode === 'worktree' ? 'worktree' : 'in_place'

/** The addresses that the server accepts for a repository: with a scheme, or as git's own `[user@]host:path`. */
export function looksLikeRepoUrl(input: string): boolean {
  const text = input.trim()
  if (text.includes('://')) return true
  const [colon, at] = [text.indexOf(':'), text.indexOf('@')]
  if (/\s/.test(text) || colon <= 0 || colon === text.length - 1) return false
  return at < colon - 1
}

/** `isGitRepo` is undefined where nobody has looked at the folder. */
export function worktreeUnavailableReason(
  isGitRepo: boolean | undefined,
  serverValidatesWorktree: boolean,
): WorktreeObstacle | undefined {
  if (isGitRepo === false) return 'not_git'
  return serverValidatesWorktree ? undefined : 'server_outdated'
}

/** The mode that a new folder begins with. What the machine advertises only preselects; the server checks each write itself. */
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

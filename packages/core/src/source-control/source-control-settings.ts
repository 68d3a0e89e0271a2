import type { Workspace } from '../types/workspace.ts'

export interface GitHubSettings {
  enabled: boolean
  /** Whether issues have a sidebar section for pull requests. */
  prSidebar: boolean
  /** Whether commits by agents include a co-author. */
  coAuthor: boolean
  /** Whether the server links a pull request to an issue if it contains the identifier. */
  autoLinkPRs: boolean
}

type WithSettings = Pick<Workspace, 'settings'> | null | undefined

/** Reads a workspace's source control settings. Switches that were never set are on. */
export function deriveGitHubSettings(workspace: WithSettings): GitHubSettings {
  const settings = workspace?.settings ?? {}
  const enabled = settings['github_enabled'] !== false
  const isOn = (name: string) => enabled && settings[name] !== false
  return {
    enabled,
    prSidebar: isOn('github_pr_sidebar_enabled'),
    coAuthor: isOn('co_authored_by_enabled'),
    autoLinkPRs: isOn('github_auto_link_prs_enabled'),
  }
}

/** The setting with which merging pull requests doesn't change an issue's status. */
export const PR_MERGE_STATUS_NONE = 'none'

/**
 * The status of an issue after its pull requests are merged. Applies to every code host, regardless of the GitHub
 * settings.
 */
export function derivePRMergeStatus(workspace: WithSettings): string {
  const settings = workspace?.settings ?? {}
  const status = settings['pr_merge_status'] ?? undefined
  if (status === undefined) {
    // Older workspaces only have this on/off switch.
    const isOn = settings['pr_auto_complete_enabled'] ?? true
    return isOn === true ? 'done' : PR_MERGE_STATUS_NONE
  }
  return (typeof status === 'string' && status.trim().toLowerCase()) || PR_MERGE_STATUS_NONE
}

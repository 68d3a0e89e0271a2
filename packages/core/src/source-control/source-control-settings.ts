import type { Workspace } from '../types/workspace.ts'

export interface GitHubSettings {
  enabled: boolean
  /** The sidebar of an issue has a section for its pull requests. */
  prSidebar: boolean
  /** Commits that agents make name a co-author. */
  coAuthor: boolean
  /** The server links a pull request to the issue whose identifier it carries. */
  autoLinkPRs: boolean
}

type WithSettings = Pick<Workspace, 'settings'> | null | undefined

/** Switches default to on. */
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

/** Merging leaves an issue's status alone. */
export const PR_MERGE_STATUS_NONE = 'none'

/** The key of the status that an issue moves to once its pull requests are merged. It holds for every code host, so no GitHub switch matters. */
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

import { useMemo } from 'react'
import { useCurrentWorkspace } from '../workspace/current-workspace.ts'
import { deriveGitHubSettings, type GitHubSettings } from './source-control-settings.ts'

/** The source control settings of the current workspace. */
export function useGitHubSettings(): GitHubSettings {
  const workspace = useCurrentWorkspace()
  return useMemo(() => deriveGitHubSettings(workspace), [workspace])
}

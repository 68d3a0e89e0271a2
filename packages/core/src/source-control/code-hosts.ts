import { queryOptions } from '@tanstack/react-query'
import { api } from '../api/client.ts'

export const codeHostKeys = {
  githubInstallations: (ws: string) => ['github', ws, 'installations'] as const,
  vcsConnections: (ws: string) => ['vcs', ws, 'connections'] as const,
}

/** The GitHub accounts on which the workspace's app is installed. */
export const githubInstallationsOptions = (ws: string) =>
  queryOptions({
    queryKey: codeHostKeys.githubInstallations(ws),
    queryFn: () => api.listGitHubInstallations(ws),
    enabled: ws !== '',
  })

/** The self-hosted code hosts that the workspace is connected to. */
export const vcsConnectionsOptions = (ws: string) =>
  queryOptions({
    queryKey: codeHostKeys.vcsConnections(ws),
    queryFn: () => api.listVCSConnections(ws),
    enabled: ws !== '',
  })

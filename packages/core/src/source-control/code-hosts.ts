import { queryOptions } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import type { GitHubRepository } from '../api/endpoints/source-control.ts'
import { withoutEvents } from '../cache/without-events.ts'
import { useSecretWrite } from '../workspace/use-secret-write.ts'

export const codeHostKeys = {
  /** The prefix of a workspace's GitHub entries. */
  github: (ws: string) => ['github', ws] as const,
  githubInstallations: (ws: string) => ['github', ws, 'installations'] as const,
  githubRepositories: (ws: string, installationId: string) => ['github', ws, 'repositories', installationId] as const,
  vcs: (ws: string) => ['vcs', ws] as const,
  vcsConnections: (ws: string) => ['vcs', ws, 'connections'] as const,
}

/** The GitHub accounts on which the workspace's app is installed. */
export const githubInstallationsOptions = (ws: string) =>
  queryOptions({
    queryKey: codeHostKeys.githubInstallations(ws),
    queryFn: () => api.listGitHubInstallations(ws),
    enabled: ws !== '',
  })

const PAGE_SIZE = 100

/** All pages of the repositories that an installation can access. There is no event for changes on GitHub. */
export const githubRepositoriesOptions = (ws: string, installationId: string) =>
  queryOptions({
    queryKey: codeHostKeys.githubRepositories(ws, installationId),
    async queryFn() {
      const found = new Map<string, GitHubRepository>()
      for (let page = 1; ; page += 1) {
        const { repositories } = await api.listGitHubInstallationRepositories(ws, installationId, {
          page,
          per_page: PAGE_SIZE,
        })
        const known = found.size
        for (const repository of repositories) found.set(repository.id, repository)
        // Stops when a page has no new entries, because a server that ignores `page` would otherwise cause an endless
        // loop.
        if (repositories.length < PAGE_SIZE || found.size === known) return [...found.values()]
      }
    },
    enabled: ws !== '' && installationId !== '',
    staleTime: 0,
  })

/** The self-hosted code hosts that the workspace is connected to. */
export const vcsConnectionsOptions = (ws: string) =>
  queryOptions({
    queryKey: codeHostKeys.vcsConnections(ws),
    queryFn: () => api.listVCSConnections(ws),
    enabled: ws !== '',
    ...withoutEvents,
  })

/** Connects a self-hosted code host. Resolves to the webhook's address and secret, which can't be read again. */
export const useConnectVCS = (ws: string) =>
  useSecretWrite((request: Parameters<typeof api.connectVCS>[1]) => api.connectVCS(ws, request), [codeHostKeys.vcs(ws)])

/** Replaces the webhook secret of an existing connection. The old one stops working. */
export const useRotateVCSWebhook = (ws: string) =>
  useSecretWrite((connectionId: string) => api.rotateVCSWebhook(ws, connectionId), [codeHostKeys.vcs(ws)])

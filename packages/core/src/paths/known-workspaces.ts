import type { QueryClient } from '@tanstack/react-query'
import type { Workspace } from '../types/workspace.ts'
import { workspaceKeys } from '../workspace/keys.ts'

let cache: QueryClient | undefined

/**
 * Sets the query client with the signed-in user's workspaces. Paths are also parsed outside of React, where no provider
 * is available.
 */
export function setWorkspaceListCache(client: QueryClient | undefined): void {
  cache = client
}

export const isKnownWorkspace = (slug: string): boolean =>
  cache?.getQueryData<Workspace[]>(workspaceKeys.list())?.some((workspace) => workspace.slug === slug) === true

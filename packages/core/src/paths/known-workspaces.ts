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

const known = () => cache?.getQueryData<Workspace[]>(workspaceKeys.list())

export const isKnownWorkspace = (slug: string): boolean =>
  known()?.some((workspace) => workspace.slug === slug) === true

/** Whether the user has no workspace with this slug. False until the workspaces have loaded. */
export const isForeignWorkspace = (slug: string): boolean =>
  known()?.every((workspace) => workspace.slug !== slug) === true

import type { QueryClient } from '@tanstack/react-query'
import type { Workspace } from '../types/workspace.ts'
import { workspaceKeys } from '../workspace/keys.ts'

let cache: QueryClient | undefined

/** Says where the signed-in user's workspaces are cached. Paths are read outside of screens too, where no provider reaches. */
export function setWorkspaceListCache(client: QueryClient | undefined): void {
  cache = client
}

export const isKnownWorkspace = (slug: string): boolean =>
  cache?.getQueryData<Workspace[]>(workspaceKeys.list())?.some((workspace) => workspace.slug === slug) === true

import type { QueryClient } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import { writeEntry } from '../cache/entries.ts'
import type { Workspace } from '../types/workspace.ts'
import { workspaceKeys } from './keys.ts'

type WorkspacePatch = Parameters<typeof api.updateWorkspace>[1]

/** The latest unfinished write to each workspace. */
const lastWrites = new Map<string, Promise<unknown>>()

/**
 * Updates a workspace and writes the response to the cached list. Writes to one workspace run one after another. A
 * function receives the record after the previous write: `settings` are replaced as a whole, so simultaneous writes
 * would overwrite each other.
 */
export async function updateWorkspace(
  cache: QueryClient,
  ws: string,
  change: WorkspacePatch | ((held: Workspace | undefined) => WorkspacePatch),
): Promise<Workspace> {
  const earlier = lastWrites.get(ws)
  const write = async () => {
    await earlier?.catch(() => {}) // its own caller handles the error
    const held = cache.getQueryData<Workspace[]>(workspaceKeys.list())?.find(({ id }) => id === ws)
    const saved = await api.updateWorkspace(ws, typeof change === 'function' ? change(held) : change)
    writeEntry<Workspace[]>(cache, workspaceKeys.list(), (list) =>
      list?.map((item) => (item.id === ws ? { ...item, ...saved } : item)),
    )
    return saved
  }
  const running = write()
  lastWrites.set(ws, running)
  try {
    return await running
  } finally {
    if (lastWrites.get(ws) === running) lastWrites.delete(ws)
  }
}

import type { QueryClient } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import { writeEntry } from '../cache/entries.ts'
import type { Workspace } from '../types/workspace.ts'
import { workspaceKeys } from './keys.ts'
import { workspaceListOptions } from './workspace-list.ts'

type WorkspacePatch = Parameters<typeof api.updateWorkspace>[1]

/** The latest unfinished write to each workspace. */
const lastWrites = new Map<string, Promise<unknown>>()

/**
 * Updates a workspace and writes the response to the cached list. Writes to one workspace run one after another. If
 * `change` is a function, it receives the workspace as it is saved now: `settings` and `repos` are replaced as a whole,
 * so a change to an outdated record would undo what others have changed. Only an outdated record is fetched first.
 */
export async function updateWorkspace(
  cache: QueryClient,
  ws: string,
  change: WorkspacePatch | ((saved: Workspace | undefined) => WorkspacePatch),
): Promise<Workspace> {
  const earlier = lastWrites.get(ws)
  const write = async () => {
    await earlier?.catch(() => {}) // its own caller handles the error
    const patch =
      typeof change === 'function'
        ? change((await cache.fetchQuery(workspaceListOptions())).find(({ id }) => id === ws))
        : change
    const saved = await api.updateWorkspace(ws, patch)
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

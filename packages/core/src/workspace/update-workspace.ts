import type { QueryClient } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import { writeEntry } from '../cache/entries.ts'
import type { Workspace } from '../types/workspace.ts'
import { workspaceKeys } from './keys.ts'

type WorkspacePatch = Parameters<typeof api.updateWorkspace>[1]

/** The last write to each workspace that has not settled yet. */
const lastWrites = new Map<string, Promise<unknown>>()

/**
 * Changes a workspace's record and puts the answer into the cached list. Writes to one workspace run one after another, and a function gets
 * the record as the write before it left it: `settings` are sent whole, so two writes at once would undo each other.
 */
export async function updateWorkspace(
  cache: QueryClient,
  ws: string,
  change: WorkspacePatch | ((held: Workspace | undefined) => WorkspacePatch),
): Promise<Workspace> {
  const earlier = lastWrites.get(ws)
  const write = async () => {
    await earlier?.catch(() => {}) // its caller has been told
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

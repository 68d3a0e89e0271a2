import { defaultStorage, moveWorkspaceStorage, workspaceKey } from '@quorvel/core/platform/storage.ts'
import type { Workspace } from '@quorvel/core/types/workspace.ts'
import { useEffectEvent, useLayoutEffect, useRef } from 'react'

/** Stores each workspace's id under its slug, because a slug can change while the application is closed. */
const KNOWN_KEY = 'quorvel_known_workspace'

/** Returns the last known slug of each workspace, by id. */
function readKnownSlugs(): Map<string, string> {
  const start = workspaceKey(KNOWN_KEY, '')
  const keys = defaultStorage.keys().filter((key) => key.startsWith(start))
  return new Map(keys.map((key) => [defaultStorage.getItem(key) ?? '', key.slice(start.length)]))
}

function rememberSlug({ id, slug }: Workspace): void {
  const key = workspaceKey(KNOWN_KEY, slug)
  if (defaultStorage.getItem(key) === id) return
  try {
    defaultStorage.setItem(key, id)
  } catch {
    // The storage is full. A changed slug is then only noticed while the window is open.
  }
}

/**
 * Detects workspaces whose slug has changed, moves their stored data to the new slug and calls `onChange`. Must be
 * called before any hook that removes workspaces missing from the list.
 */
export function useSlugChanges(workspaces: readonly Workspace[], onChange: (from: string, to: string) => void): void {
  const known = useRef<Map<string, string>>(undefined)
  const tell = useEffectEvent(onChange)
  useLayoutEffect(() => {
    known.current ??= readKnownSlugs()
    for (const { id, slug } of workspaces) {
      const from = known.current.get(id)
      known.current.set(id, slug)
      if (from === undefined || from === slug) continue
      moveWorkspaceStorage(defaultStorage, from, slug)
      tell(from, slug)
    }
    // Slugs are stored only after all moves. A move takes along the id that is stored under the old slug, which may
    // already belong to another workspace.
    for (const workspace of workspaces) rememberSlug(workspace)
  }, [workspaces])
}

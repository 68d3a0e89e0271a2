import { defaultStorage, moveWorkspaceStorage } from '@quorvel/core/platform/storage.ts'
import type { Workspace } from '@quorvel/core/types/workspace.ts'
import { useEffectEvent, useLayoutEffect, useRef } from 'react'

/**
 * Detects workspaces whose slug has changed, moves their stored data to the new slug and calls `onChange`. Must be
 * called before any hook that removes workspaces missing from the list.
 */
export function useSlugChanges(workspaces: readonly Workspace[], onChange: (from: string, to: string) => void): void {
  const known = useRef(new Map<string, string>())
  const tell = useEffectEvent(onChange)
  useLayoutEffect(() => {
    for (const { id, slug } of workspaces) {
      const from = known.current.get(id)
      known.current.set(id, slug)
      if (from === undefined || from === slug) continue
      moveWorkspaceStorage(defaultStorage, from, slug)
      tell(from, slug)
    }
  }, [workspaces])
}

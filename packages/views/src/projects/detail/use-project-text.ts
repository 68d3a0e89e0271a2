import { readEntry } from '@quorvel/core/cache/entries.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { projectKeys } from '@quorvel/core/projects/keys.ts'
import { useUpdateProject } from '@quorvel/core/projects/project-mutations.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { useQueryClient } from '@tanstack/react-query'
import { isSameText, TextConflict } from '../../editor/unsaved-text/text-saves.ts'
import { useTextSaves } from '../../editor/unsaved-text/use-text-saves.ts'

/** Returns the state of a project's title or description while it is edited, and saves the edits. */
export function useProjectText(project: Project, field: 'title' | 'description') {
  const cache = useQueryClient()
  const ws = useWorkspaceId()
  const { mutateAsync: update } = useUpdateProject()
  const textOf = (record: Project | undefined) => record?.[field] ?? ''
  const latest = () => readEntry(cache, projectKeys.detail(ws, project.id)) as Project | undefined
  return useTextSaves(
    { field, id: project.id, saved: textOf(project) },
    {
      read: () => textOf(latest()),
      async send({ text, base }) {
        // The server doesn't check whether a text has changed since the edit began. Without this check, the edit could
        // overwrite somebody else's newer text.
        if (latest() && !isSameText(base, textOf(latest()))) throw new TextConflict()
        return textOf(await update({ id: project.id, [field]: text || null }))
      },
    },
  )
}

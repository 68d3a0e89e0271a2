import { api } from '@quorvel/core/api/client.ts'
import { readEntry } from '@quorvel/core/cache/entries.ts'
import { inThisWorkspace, useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { projectKeys } from '@quorvel/core/projects/keys.ts'
import { useUpdateProject, useWriteProjectToCache } from '@quorvel/core/projects/project-mutations.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { useQueryClient } from '@tanstack/react-query'
import { isSameText, TextConflict } from '../../editor/unsaved-text/text-saves.ts'
import { useTextSaves } from '../../editor/unsaved-text/use-text-saves.ts'

/** Returns the state of a project's title or description while it is edited, and saves the edits. */
export function useProjectText(project: Project, field: 'title' | 'description') {
  const cache = useQueryClient()
  const ws = useWorkspaceId()
  const { mutateAsync: update } = useUpdateProject()
  const writeToCache = useWriteProjectToCache()
  const textOf = (record: Project | undefined) => record?.[field] ?? ''
  return useTextSaves(
    { field, id: project.id, saved: textOf(project) },
    {
      read: () => textOf(readEntry(cache, projectKeys.detail(ws, project.id)) as Project | undefined),
      async send({ text, base }) {
        const updateHere = inThisWorkspace(update)
        // The server doesn't check whether somebody else has changed the text since the edit began. The cached project
        // can't be used for this check, because it is outdated after an outage.
        const current = await api.getProject(project.id)
        // If only the response to an earlier save was lost, the server already has this text. Saving the text again is
        // harmless.
        if (![base, text].some((known) => isSameText(known, textOf(current)))) {
          writeToCache(current)
          throw new TextConflict()
        }
        return textOf(await updateHere({ id: project.id, [field]: text || null }))
      },
    },
  )
}

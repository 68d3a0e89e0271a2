/*
 * Reads and changes the project folders of a workspace and keeps the cached copy in step. One
 * cache entry per workspace holds both the folders and the pairs that assign projects to them, so
 * one write can change both consistently. Renaming a folder and moving a project change the entry
 * before the server answers and undo that after an error. Creating and deleting change it only
 * after a success, then refetch it in either case.
 */
import { api } from '@quorvel/core/api/client.ts'
import { orFail } from '@quorvel/core/api/endpoints/shapes.ts'
import { parseWithFallback } from '@quorvel/core/api/parse.ts'
import { path } from '@quorvel/core/api/path.ts'
import { refresh, writeEntry } from '@quorvel/core/cache/entries.ts'
import { beginEntryWrite } from '@quorvel/core/cache/entry-write.ts'
import { useWorkspaceMutation } from '@quorvel/core/platform/use-workspace-mutation.ts'
import type { Folder } from '@quorvel/core/types/project.ts'
import { useFailureToast } from '@quorvel/views/platform/use-failure-toast.ts'
import { queryOptions, useQueryClient } from '@tanstack/react-query'
import { z } from 'zod'
import { useFoldersT } from './use-folders-t.ts'

const FolderSchema: z.ZodType<Folder> = z.looseObject({ id: z.string(), name: z.string() })
/**
 * Each array falls back on its own, and as a whole. One folder without a name empties `folders`,
 * but valid pairs in `filed` are kept.
 */
const FolderListSchema = z.object({
  folders: z.array(FolderSchema).catch([]),
  filed: z.array(z.looseObject({ project_id: z.string(), folder_id: z.string() })).catch([]),
})
/** All folders, and the folder of each project. A project is in one folder at most. */
export type FolderList = z.infer<typeof FolderListSchema>

/**
 * Checks the answers to creating and renaming. Unlike the list, they have no empty fallback,
 * because callers use the returned folder: its id is needed to move a project into it.
 */
const folder = orFail(FolderSchema, 'Invalid project folder response')
/**
 * Without a body the spread adds nothing, so a DELETE request has no `body` field at all.
 */
const send = (method: string, to: string, body?: object) =>
  api.request(to, { method, ...(body && { body: JSON.stringify(body) }) })

export const folderApi = {
  list: async (): Promise<FolderList> =>
    parseWithFallback(
      await api.request('/api/project-folders'),
      FolderListSchema,
      { folders: [], filed: [] },
      { endpoint: 'GET /api/project-folders' },
    ),
  create: async (name: string) =>
    folder(await send('POST', '/api/project-folders', { name }), 'POST /api/project-folders'),
  rename: async (id: string, name: string) =>
    folder(await send('PATCH', path`/api/project-folders/${id}`, { name }), 'PATCH /api/project-folders/:id'),
  remove: (id: string) => send('DELETE', path`/api/project-folders/${id}`),
  // A `folderId` of null is sent as it is and takes the project out of its folder.
  file: (projectId: string, folderId: string | null) =>
    send('POST', '/api/project-folders/file', { project_id: projectId, folder_id: folderId }),
}

export const folderKeys = { list: (ws: string) => ['ee', 'project-folders', ws] as const }

export const projectFolderListOptions = (ws: string) =>
  queryOptions({ queryKey: folderKeys.list(ws), queryFn: () => folderApi.list(), enabled: ws !== '' })

/**
 * A change to the cached list. It must return a new object rather than alter `held`, and leave a
 * list that isn't loaded undefined.
 */
type Change = (held: FolderList | undefined) => FolderList | undefined

export function useCreateFolder(ws: string) {
  const client = useQueryClient()
  const list = folderKeys.list(ws)
  return useWorkspaceMutation({
    mutationFn: (name: string) => folderApi.create(name),
    // Without a cached list nothing is written, because a list with just the new folder would look
    // complete. If a refetch has already brought the folder, adding it again would show it twice.
    onSuccess: (created) =>
      writeEntry<FolderList>(client, list, (held) =>
        !held || held.folders.some(({ id }) => id === created.id)
          ? held
          : { ...held, folders: [...held.folders, created] },
      ),
    onSettled: () => refresh(client, list),
  })
}

export function useRenameFolder(ws: string) {
  const client = useQueryClient()
  return useWorkspaceMutation({
    mutationFn: ({ id, name }: Pick<Folder, 'id' | 'name'>) => folderApi.rename(id, name),
    // The pairs in `filed` refer to folders by id, so a new name leaves them valid.
    onMutate: ({ id, name }) =>
      beginEntryWrite<FolderList>(
        client,
        folderKeys.list(ws),
        (held) => held && { ...held, folders: held.folders.map((one) => (one.id === id ? { ...one, name } : one)) },
      ),
    // `write` is what `onMutate` returned. It is undefined if `onMutate` itself failed.
    onError: (_error, _change, write) => write?.undo(),
    onSettled: (_answer, _error, _change, write) => write?.end(),
  })
}

/**
 * Removes the folder together with its pairs, so that no project refers to a folder that is gone.
 */
const withoutFolder =
  (folderId: string): Change =>
  (held) =>
    held && {
      folders: held.folders.filter(({ id }) => id !== folderId),
      filed: held.filed.filter(({ folder_id }) => folder_id !== folderId),
    }

/** Deletes a folder. The server moves its projects to the top level. */
export function useDeleteFolder(ws: string) {
  const client = useQueryClient()
  const list = folderKeys.list(ws)
  return useWorkspaceMutation({
    mutationFn: (id: string) => folderApi.remove(id),
    // Runs after the server has confirmed, so a refused deletion leaves nothing to undo.
    onSuccess: (_answer, id) => writeEntry<FolderList>(client, list, withoutFolder(id)),
    onSettled: () => refresh(client, list),
  })
}

interface Filing {
  projectId: string
  /** The new folder. Null removes the project from its current one. */
  folderId: string | null
}

const withFiling =
  ({ projectId, folderId }: Filing): Change =>
  (held) => {
    if (!held) return held
    // Dropping the old pair first keeps each project in one folder at most. Moving `apollo` from
    // `road` to `office` turns its pair into none and then into `apollo` and `office`. With null
    // it stays at none.
    const others = held.filed.filter(({ project_id }) => project_id !== projectId)
    return { ...held, filed: folderId ? [...others, { project_id: projectId, folder_id: folderId }] : others }
  }

/**
 * Moves a project to a folder. Shows errors itself, because the dialog or menu that started it may already be closed.
 */
export function useFileProject(ws: string) {
  const client = useQueryClient()
  const t = useFoldersT()
  const showFailure = useFailureToast()
  return useWorkspaceMutation({
    mutationFn: ({ projectId, folderId }: Filing) => folderApi.file(projectId, folderId),
    onMutate: (filing) => beginEntryWrite<FolderList>(client, folderKeys.list(ws), withFiling(filing)),
    // The project is back in its old folder before the message appears. The translated text is
    // passed along as the alternative to the error's own message.
    onError(error, _filing, write) {
      write?.undo()
      const otherwise = t(($) => $.toast_move_failed)
      showFailure(error, otherwise)
    },
    onSettled: (_answer, _error, _filing, write) => write?.end(),
  })
}

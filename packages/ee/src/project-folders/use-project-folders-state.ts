import { sidebarFolderOrder } from '@quorvel/core/issues/surface/sidebar/project-rows.ts'
import { useSidebarProjectPrefs } from '@quorvel/core/issues/surface/sidebar/project-prefs.ts'
import type { ProjectFolders } from '@quorvel/views/projects/folders-extension.ts'
import { useQuery } from '@tanstack/react-query'
import { useCallback, useMemo } from 'react'
import { projectFolderListOptions, useFileProject, type FolderList } from './folder-data.ts'
import { useFoldersT } from './use-folders-t.ts'

const nothingFiled: ReadonlyMap<string, string> = new Map()

function filingsIn({ folders, filed }: FolderList): ReadonlyMap<string, string> {
  const known = new Set(folders.map(({ id }) => id))
  const filings = filed.filter(({ folder_id }) => known.has(folder_id))
  return filings.length > 0
    ? new Map(filings.map(({ project_id, folder_id }) => [project_id, folder_id]))
    : nothingFiled
}

export function useProjectFoldersState(ws: string): ProjectFolders {
  const t = useFoldersT()
  const { data } = useQuery(projectFolderListOptions(ws))
  const { projectSettings, projectOrder } = useSidebarProjectPrefs(ws)
  const { mutate: file } = useFileProject(ws)
  const folders = useMemo(
    () => sidebarFolderOrder(data?.folders ?? [], projectSettings, projectOrder),
    [data, projectSettings, projectOrder],
  )
  const folderOf = useMemo(() => (data ? filingsIn(data) : nothingFiled), [data])
  const labels = useMemo(
    () => ({
      group: t(($) => $.group_label),
      noFolder: t(($) => $.no_folder),
      empty: t(($) => $.empty),
      newProjectIn: (name: string) => t(($) => $.new_project_in_folder, { name }),
    }),
    [t],
  )
  const moveProject = useCallback<ProjectFolders['moveProject']>(
    (projectId, folderId) => file({ projectId, folderId }),
    [file],
  )
  const canFile = data !== undefined
  return useMemo(
    () => ({ folders, folderOf, canFile, moveProject, labels }),
    [folders, folderOf, canFile, moveProject, labels],
  )
}

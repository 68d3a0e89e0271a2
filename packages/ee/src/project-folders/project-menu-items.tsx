import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import {
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuSub,
  DropdownMenuSubContent,
  DropdownMenuSubTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { Folder, FolderMinus, FolderPlus } from 'lucide-react'
import { toast } from 'sonner'
import { useFileProject } from './folder-data.ts'
import { useFolderDialogStore } from './folder-dialog-store.ts'
import { useFoldersT } from './use-folders-t.ts'
import { useProjectFoldersState } from './use-project-folders-state.ts'

/** Moves a project to a folder, from the project's menu. */
export function ProjectMenuItems({ project: { id: projectId } }: { project: Pick<Project, 'id'> }) {
  const t = useFoldersT()
  const ws = useWorkspaceId()
  const { folders, folderOf } = useProjectFoldersState(ws)
  const { mutateAsync: file } = useFileProject(ws)
  const current = folderOf.get(projectId) ?? null

  const move = async (folderId: string | null, name = '') => {
    if (folderId === current) return
    try {
      await file({ projectId, folderId })
      if (folderId) toast.success(t(($) => $.toast_moved, { name }))
    } catch {
      // The mutation has already shown the error.
    }
  }
  return (
    <DropdownMenuSub>
      <DropdownMenuSubTrigger>
        <Folder />
        {t(($) => $.move_to_folder)}
      </DropdownMenuSubTrigger>
      <DropdownMenuSubContent className="max-w-72 min-w-48">
        {folders.map(({ id, name }) => (
          <DropdownMenuItem key={id} current={id === current} onClick={() => void move(id, name)}>
            <Folder />
            <span className="min-w-0 flex-1 truncate">{name}</span>
          </DropdownMenuItem>
        ))}
        {current && (
          <>
            <DropdownMenuSeparator />
            <DropdownMenuItem onClick={() => void move(null)}>
              <FolderMinus />
              {t(($) => $.remove_from_folder)}
            </DropdownMenuItem>
          </>
        )}
        {!current && folders.length > 0 && <DropdownMenuSeparator />}
        <DropdownMenuItem
          onClick={() => useFolderDialogStore.getState().openDialog({ kind: 'create', fileProjectId: projectId })}
        >
          <FolderPlus />
          {t(($) => $.new_folder_ellipsis)}
        </DropdownMenuItem>
      </DropdownMenuSubContent>
    </DropdownMenuSub>
  )
}

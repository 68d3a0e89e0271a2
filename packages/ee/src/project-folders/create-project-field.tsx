/*
 * Lets the user choose a folder for a project that doesn't exist yet. The component keeps no state
 * and sends nothing: it takes the folders of the current workspace from `useProjectFoldersState`,
 * shows the one whose id the parent passes as `value`, and reports a choice through `onChange`.
 * The parent has to pass the new id back for the field to show it.
 */
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { PillButton } from '@quorvel/ui/components/pill-button.tsx'
import { Folder, FolderMinus } from 'lucide-react'
import { useFoldersT } from './use-folders-t.ts'
import { useProjectFoldersState } from './use-project-folders-state.ts'

interface CreateProjectFieldProps {
  /**
   * Null stands for no folder, both here and in `onChange`.
   */
  value: string | null
  onChange: (folderId: string | null) => void
}

/** The folder field in the dialog for new projects. Hidden if there are no folders. */
export function CreateProjectField({ value, onChange }: CreateProjectFieldProps) {
  const t = useFoldersT()
  const { folders, canFile } = useProjectFoldersState(useWorkspaceId())
  if (!canFile || folders.length === 0) return null
  // If `value` is null or matches no folder in the list, this is undefined. The button and the
  // first menu item then both show that no folder is chosen.
  const chosen = folders.find(({ id }) => id === value)
  return (
    <DropdownMenu>
      <DropdownMenuTrigger render={<PillButton />}>
        {chosen ? <Folder size={14} className="flex-none" /> : <FolderMinus size={14} className="flex-none" />}
        <span className="max-w-40 truncate">{chosen?.name ?? t(($) => $.no_folder)}</span>
      </DropdownMenuTrigger>
      <DropdownMenuContent align="start" className="max-w-72">
        <DropdownMenuItem current={!chosen} onClick={() => onChange(null)}>
          <FolderMinus />
          <span className="flex-1">{t(($) => $.no_folder)}</span>
        </DropdownMenuItem>
        <DropdownMenuSeparator />
        {folders.map(({ id, name }) => (
          <DropdownMenuItem key={id} current={id === value} onClick={() => onChange(id)}>
            <Folder />
            <span className="min-w-0 flex-1 truncate">{name}</span>
          </DropdownMenuItem>
        ))}
      </DropdownMenuContent>
    </DropdownMenu>
  )
}

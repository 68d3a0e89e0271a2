import type { ProjectFoldersExtension } from '@quorvel/views/projects/folders-extension.ts'
import { CreateProjectField } from './create-project-field.tsx'
import { FolderHost } from './folder-host.tsx'
import { AddMenuItems, FolderMenu } from './folder-menu.tsx'
import { ProjectMenuItems } from './project-menu-items.tsx'
import { useProjectFoldersState } from './use-project-folders-state.ts'

export const projectFolders: ProjectFoldersExtension = {
  useProjectFoldersState,
  FolderMenu,
  ProjectMenuItems,
  CreateProjectField,
  Host: FolderHost,
  AddMenuItems,
}

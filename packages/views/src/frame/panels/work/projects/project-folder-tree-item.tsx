import type { Folder as ProjectFolder, Project } from '@quorvel/core/types/project.ts'
import { Folder, FolderOpen } from 'lucide-react'
import type { ReactNode } from 'react'
import { PanelDisclosure } from '../../../../layout/panel-disclosure.tsx'
import { useModalStore } from '../../../../modals/modal-store.ts'
import { ProjectFolderMenu, type ProjectFolders } from '../../../../projects/folders-extension.ts'
import { useRowContextMenu } from '../../tree/row-context-menu.tsx'
import { useTreeExpansion } from '../../tree/row-issues.tsx'
import { RowAddButton, RowTrailing } from '../../tree/row-trailing.tsx'
import { TREE_LIST_CLASS } from '../../tree/sidebar-issue-list.tsx'
import { TreeToggleRow } from '../../tree/tree-row.tsx'
import { FolderDropTarget, treeDragMarks } from './project-tree-drag.tsx'
import { folderExpandKey } from './project-tree.ts'

interface ProjectFolderTreeItemProps {
  folder: ProjectFolder
  folders: Pick<ProjectFolders, 'canFile' | 'labels'>
  projects: readonly Project[]
  /** Whether the folder contains the open project or the project of the open issue. */
  holdsOpenItem: boolean
  renderProject: (project: Project) => ReactNode
}

export function ProjectFolderTreeItem({
  folder,
  folders: { canFile, labels },
  projects,
  holdsOpenItem,
  renderProject,
}: ProjectFolderTreeItemProps) {
  const { expanded, onExpandedChange, listId } = useTreeExpansion(folderExpandKey(folder.id))
  const menu = useRowContextMenu()
  return (
    <li>
      <TreeToggleRow
        {...treeDragMarks(folder.id)}
        {...menu.rowProps}
        label={folder.name}
        icon={expanded ? <FolderOpen /> : <Folder />}
        located={holdsOpenItem && !expanded}
        expanded={expanded}
        onExpandedChange={onExpandedChange}
        listId={listId}
        underlay={canFile && <FolderDropTarget folderId={folder.id} />}
        trailing={
          canFile && (
            <RowTrailing>
              <RowAddButton
                label={labels.newProjectIn(folder.name)}
                onClick={() => useModalStore.getState().open('create-project', { folderId: folder.id })}
              />
            </RowTrailing>
          )
        }
      />
      {menu.render(<ProjectFolderMenu folder={folder} />)}
      <PanelDisclosure open={expanded}>
        <ul id={listId} className={TREE_LIST_CLASS}>
          {projects.map(renderProject)}
          {projects.length === 0 && (
            <li className="flex min-h-7 items-center px-2 text-caption text-faint-foreground">{labels.empty}</li>
          )}
        </ul>
      </PanelDisclosure>
    </li>
  )
}

import type { Project } from '@quorvel/core/types/project.ts'
import type { CollectionRowMenuProps } from '../../layout/collection-list/collection-row-menu.tsx'
import type { ComponentType, ReactNode } from 'react'

export interface ProjectMenuProps extends Pick<CollectionRowMenuProps, 'triggerHidden' | 'finalFocus'> {
  project: Project
  /** Entries before and after the project's own. */
  leading?: ReactNode
  trailing?: ReactNode
}

// placeholder: what can be done with a project, in a menu. Until then a right-click is left to whatever lies around
export const ProjectMenu: ComponentType<ProjectMenuProps> | null = null

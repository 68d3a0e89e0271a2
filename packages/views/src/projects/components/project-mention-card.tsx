/*
 * Shows a mentioned project as a link and opens the project's menu at the pointer on a
 * right-click. The click handler records the submenu of the surrounding text and the pointer's
 * position; the menu is rendered only while there is a position and a loaded project. It gets its
 * open state through `CollectionRowContext`, as it has no visible trigger here.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { dropdownPrimitives } from '@quorvel/ui/components/dropdown-menu.tsx'
import { useMemo, useState, type MouseEvent } from 'react'
import { useRowMenu, yieldsToTextMenu } from '../../popups/point-menu.ts'
import { findContextMenuScope, type ScopeSubmenu } from '../../context-menu/context-menu-scopes.ts'
import { ContextMenuScopeSubmenu } from '../../context-menu/menu-action-groups.tsx'
import { CHIP_IN_LINK_CLASS, CHIP_LINK_CLASS } from '../../issues/chips/chip-class.ts'
import { CollectionRowContext } from '../../layout/collection-list/row-context.ts'
import { AppLink } from '../../navigation/app-link.tsx'
import { ProjectChip, useChipProject } from './project-chip.tsx'
import { ProjectMenu } from './project-menu.tsx'

export interface ProjectMentionCardProps {
  projectId: string
  /** The project's name as it was when the text was written. Shown if the project can't be loaded. */
  fallbackLabel?: string
}

/** A project mentioned in a text, with a link to its page. */
export function ProjectMentionCard({ projectId, fallbackLabel }: ProjectMentionCardProps) {
  const paths = useWorkspacePaths()
  const project = useChipProject(projectId)
  const { menu, setMenu, openAtPointer } = useRowMenu()
  // Memoized so that the consumers of the context don't render again each time this component
  // does.
  const row = useMemo(() => ({ menu, setMenu }), [menu, setMenu])
  const [submenu, setSubmenu] = useState<ScopeSubmenu | null>(null)

  const openMenu = (event: MouseEvent) => {
    // Without a project there is no menu to show. Returning before the event is stopped leaves the
    // right-click to the elements around the mention.
    if (!project) return
    // Stopped before the next check, so the handlers of surrounding React elements don't run even
    // if the text menu takes over.
    event.stopPropagation()
    if (yieldsToTextMenu(event.target)) return
    // The search starts at the link's parent, to find the scope that the mention is in. It has to
    // happen during the event, because `currentTarget` is only set while a handler runs.
    setSubmenu(findContextMenuScope(event.currentTarget.parentElement).submenu)
    openAtPointer(event)
  }
  return (
    <>
      <AppLink
        href={paths.projectDetail(projectId)}
        newTabTitle={fallbackLabel}
        className={cn('project-mention', CHIP_LINK_CLASS)}
        onContextMenu={openMenu}
      >
        <ProjectChip projectId={projectId} fallbackLabel={fallbackLabel} className={CHIP_IN_LINK_CLASS} />
      </AppLink>
      {project && menu.point && (
        <CollectionRowContext value={row}>
          <ProjectMenu
            project={project}
            triggerHidden
            trailing={<ContextMenuScopeSubmenu submenu={submenu} primitives={dropdownPrimitives} />}
          />
        </CollectionRowContext>
      )}
    </>
  )
}

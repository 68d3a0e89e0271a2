/*
 * Renders the top bar of a project's page: a title button that opens the action menu, the tabs,
 * and a slot at the right end. The tabs are controlled from outside and only report clicks. The
 * header receives them as a ready element, and gets the menu items and their dialogs from one
 * shared hook, to which it supplies the rights, the current address and what happens after a
 * deletion.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import type { Project } from '@quorvel/core/types/project.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { DropdownMenu, DropdownMenuContent, DropdownMenuTrigger } from '@quorvel/ui/components/dropdown-menu.tsx'
import { PageHeader } from '@quorvel/ui/components/page-header.tsx'
import { ChevronDown } from 'lucide-react'
import type { ReactNode } from 'react'
import { useNavigation } from '../../navigation/navigation-context.tsx'
import { ProjectWorkflowMenuItem } from '../../workflows/project-workflow-control.tsx'
import { ProjectIcon } from '../components/project-icon.tsx'
import { useProjectActions } from '../components/project-row-actions.tsx'
import { useProjectRights } from '../components/use-project-rights.ts'

/**
 * The order here is the order on screen, and `ProjectTab` is derived from it. A new value also
 * needs a text named `tab_` plus the value, and a body in the project page.
 */
export const PROJECT_TABS = ['overview', 'issues', 'activity'] as const
export type ProjectTab = (typeof PROJECT_TABS)[number]

interface ProjectTabsProps {
  tab: ProjectTab
  onTabChange: (tab: ProjectTab) => void
  issueCount: number
}

/**
 * Keeps no state, so a click changes nothing until the parent passes a new `tab`. `aria-current`
 * marks the current tab for screen readers and also drives its styling. The number appears only on
 * the issues tab and only above 0.
 */
export function ProjectTabs({ tab, onTabChange, issueCount }: ProjectTabsProps) {
  const { t } = useT('projects')
  return (
    <nav className="flex h-full items-stretch gap-1">
      {PROJECT_TABS.map((value) => (
        <button
          key={value}
          type="button"
          aria-current={value === tab ? 'page' : undefined}
          onClick={() => onTabChange(value)}
          className="-mb-px flex items-center gap-1.5 border-b-2 border-transparent px-2 text-label text-muted-foreground hover:text-foreground aria-[current=page]:border-foreground aria-[current=page]:text-foreground"
        >
          {t(($) => $.detail[`tab_${value}`])}
          {value === 'issues' && issueCount > 0 && (
            <span className="font-normal text-faint-foreground tabular-nums">{issueCount}</span>
          )}
        </button>
      ))}
    </nav>
  )
}

interface ProjectHeaderProps {
  project: Project
  tabs: ReactNode
  /** Opens the panel with the project's workflow. */
  onOpenWorkflow: () => void
  readOnly: boolean
  trailing: ReactNode
}

/** The header of a project's page. It is the same on all tabs. */
export function ProjectHeader({ project, tabs, onOpenWorkflow, readOnly, trailing }: ProjectHeaderProps) {
  const { t } = useT('projects')
  const navigation = useNavigation()
  const paths = useWorkspacePaths()
  const { pinnedIds, mayDelete } = useProjectRights()
  // Items and dialogs come back separately. The dialogs are rendered beside the menu instead of
  // inside it, so they are not tied to its content when it closes. The `trailing` given here is an
  // extra menu item, unlike the header's own `trailing`, which stands at the right end of the bar.
  const { items, dialogs } = useProjectActions({
    project,
    pinned: pinnedIds.has(project.id),
    canDelete: mayDelete(project),
    readOnly,
    trailing: <ProjectWorkflowMenuItem project={project} onOpen={onOpenWorkflow} />,
    // A function, so the address is put together when it is asked for. The path `/p` with the
    // query `a=1` gives `/p?a=1`, and an empty query adds no question mark. The hash is appended
    // as it is.
    ownPath: () => {
      const query = navigation.searchParams.toString()
      return navigation.pathname + (query && `?${query}`) + navigation.hash
    },
    // The page of a deleted project has nothing left to show, so the user is taken to the project
    // list.
    onDeleted: () => navigation.push(paths.projects()),
  })
  return (
    <PageHeader className="@container/project-header">
      <div className="flex h-12 min-w-0 items-center gap-3">
        <h1 className="flex min-w-0 items-center">
          <DropdownMenu>
            <DropdownMenuTrigger
              aria-label={`${project.title}: ${t(($) => $.page.row_menu)}`}
              render={
                <Button
                  variant="ghost"
                  size="sm"
                  className="-ml-2 max-w-64 min-w-0 flex-initial px-[7px] text-title-sm font-semibold text-foreground"
                />
              }
            >
              <ProjectIcon project={project} />
              <span className="truncate">{project.title}</span>
              <ChevronDown size={14} className="text-muted-foreground" />
            </DropdownMenuTrigger>
            <DropdownMenuContent align="start" className="min-w-52">
              {items}
            </DropdownMenuContent>
          </DropdownMenu>
        </h1>
        {tabs}
      </div>
      <div className="flex flex-none items-center gap-1">{trailing}</div>
      {dialogs}
    </PageHeader>
  )
}

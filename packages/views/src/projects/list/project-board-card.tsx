/*
 * Renders a project as a draggable board card that links to the project's page. `ProjectBoardCard`
 * is the interactive shell with the drag marks, the link, the context menu and the row actions.
 * `ProjectBoardCardContent` draws the visible face and knows nothing about dragging or menus, so
 * it can be shown without the shell. An edit in a badge or in the lead picker travels up as a
 * patch, and the shell adds the project before it passes the patch on.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { projectDueState } from '@quorvel/core/projects/project-due-state.ts'
import { getProjectProgress } from '@quorvel/core/projects/project-progress.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { dragItem, noDrag } from '@quorvel/ui/drag/marks.ts'
import { Calendar } from 'lucide-react'
import { memo, useMemo, type ReactNode } from 'react'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { CardControl } from '../../issues/card/card-control.tsx'
import { CollectionRowContext } from '../../layout/collection-list/row-context.ts'
import { AppLink } from '../../navigation/app-link.tsx'
import { shouldOpenRowMenu, useRowMenu } from '../../popups/point-menu.ts'
import { useFirstHover } from '../../popups/use-first-hover.ts'
import { ProjectIcon } from '../components/project-icon.tsx'
import { ProjectRowActions } from '../components/project-row-actions.tsx'
import { ProjectLeadPicker } from '../fields/lead-picker.tsx'
import { ProjectPriorityBadge, ProjectStatusBadge, type ProjectPatch } from '../fields/project-badges.tsx'
import { ProjectDate } from '../fields/project-date.tsx'

interface ProjectBoardCardProps {
  project: Project
  pinned: boolean
  canDelete: boolean
  isReadOnly: boolean
  /**
   * Takes the project as an argument, so that the board can hand the same function to all cards
   * instead of a new closure for each, which would defeat `memo`.
   */
  onUpdate: (project: Project, patch: ProjectPatch) => void
}

/**
 * `memo` skips a card whose props are all identical to the last ones. That works as long as the
 * parent keeps `onUpdate` and the unchanged project objects stable between renders.
 */
export const ProjectBoardCard = memo(function ProjectBoardCard({
  project,
  pinned,
  canDelete,
  isReadOnly,
  onUpdate,
}: ProjectBoardCardProps) {
  const path = useWorkspacePaths().projectDetail(project.id)
  const { menu, setMenu, openAtPointer } = useRowMenu()
  // The menu is mounted on the first hover or focus, because a board can have hundreds of cards.
  const { isAwake, wake, hoverProps } = useFirstHover()
  // Keeps the context value identical until the menu changes. A new object in each render would
  // make the consumers of the context render again with every render of the card.
  const row = useMemo(() => ({ menu, setMenu }), [menu, setMenu])
  return (
    <div
      {...dragItem(project.id, { isTarget: false, isDisabled: isReadOnly })}
      data-menu-row
      data-menu-open={menu.open || undefined}
      className="group/card relative flex-none rounded-board-card select-none data-dragged:opacity-30 data-dragged:[&>*]:pointer-events-none"
      {...hoverProps}
      onFocus={wake}
      onContextMenu={(event) => {
        if (!shouldOpenRowMenu(event)) return
        // A context menu can be requested before a hover or focus has woken the card. The row
        // actions are what receives the menu state through the context, so without this call the
        // menu would open with nothing mounted to show it.
        wake()
        openAtPointer(event)
      }}
    >
      <AppLink href={path} newTabTitle={project.title} className="block rounded-board-card focus-inset">
        <ProjectBoardCardContent
          project={project}
          isReadOnly={isReadOnly}
          onUpdate={(patch) => onUpdate(project, patch)}
        />
      </AppLink>
      <span {...noDrag} className="absolute top-2 right-2 flex">
        {isAwake && (
          <CollectionRowContext value={row}>
            <ProjectRowActions project={project} pinned={pinned} canDelete={canDelete} readOnly={isReadOnly} />
          </CollectionRowContext>
        )}
      </span>
    </div>
  )
})

interface ProjectBoardCardContentProps {
  project: Project
  isReadOnly: boolean
  /**
   * Takes just the patch, unlike the card's own `onUpdate`, because the caller already knows which
   * project it draws.
   */
  onUpdate: (patch: ProjectPatch) => void
}

/** The content of a card. Also used for the copy that follows the pointer during a drag. */
export function ProjectBoardCardContent({ project, isReadOnly, onUpdate }: ProjectBoardCardContentProps) {
  // The bar and the count on the card have different sources. The bar is `percent` wide and is
  // left out at a `scope` of 0, while the count is built from `done_count` and `issue_count`.
  const { scope, percent } = getProjectProgress(project)
  // Missing counts become 0, and the count is shown just for more than 0 issues. With 3 done of 8
  // the card reads 3/8; without an `issue_count` it shows no count instead of 0/0.
  const { issue_count: issues = 0, done_count: done = 0, due_date: due } = project
  return (
    <div
      data-qv="board-card"
      // The browser skips the layout of cards outside the viewport and assumes a typical height for them.
      className="flex flex-col gap-2 rounded-board-card border border-surface-border bg-surface [contain-intrinsic-height:auto_5.5rem] [content-visibility:auto] px-[var(--board-card-padding-x,0.625rem)] py-[var(--board-card-padding-y,var(--space-sm,0.75rem))] [box-shadow:var(--board-card-shadow,var(--surface-shadow))] group-hover/card:bg-surface-hover group-data-menu-open/card:bg-surface-hover"
    >
      <div className="flex items-center gap-2 pr-6">
        <ProjectIcon project={project} />
        <h3 className="truncate text-body font-medium">{project.title}</h3>
      </div>
      {scope > 0 && (
        <div aria-hidden className="h-1 overflow-hidden rounded-full bg-muted">
          <div className="h-full rounded-full bg-foreground/60" style={{ width: `${percent}%` }} />
        </div>
      )}
      <div
        inert={isReadOnly}
        className="flex flex-wrap items-center gap-x-2 gap-y-1.5 text-caption text-muted-foreground"
      >
        <Controls>
          <ProjectStatusBadge project={project} handleUpdate={onUpdate} align="start" />
        </Controls>
        <Controls>
          <ProjectPriorityBadge project={project} handleUpdate={onUpdate} align="start" iconOnly />
        </Controls>
        <Controls>
          <CardLead project={project} onUpdate={onUpdate} />
        </Controls>
        {issues > 0 && (
          <span className="tabular-nums">
            {done}/{issues}
          </span>
        )}
        {due && (
          <span className="ml-auto flex flex-none items-center gap-1">
            <Calendar size={14} aria-hidden />
            <ProjectDate value={due} dueState={projectDueState(project)} />
          </span>
        )}
      </div>
    </div>
  )
}

/**
 * The editable values lie inside the card's link, so each gets the same `CardControl` around it.
 * `min-w-0` lets a long value shrink instead of pushing the row wider.
 */
const Controls = ({ children }: { children: ReactNode }) => (
  <CardControl className="flex min-w-0 items-center">{children}</CardControl>
)

function CardLead({ project, onUpdate }: Pick<ProjectBoardCardContentProps, 'project' | 'onUpdate'>) {
  const { t } = useT('projects')
  // An avatar needs both the type and the id. If either is missing, the dashed placeholder is
  // drawn.
  const { lead_type: type, lead_id: id } = project
  return (
    <ProjectLeadPicker
      project={project}
      handleUpdate={onUpdate}
      renderTrigger={(name) => {
        // The trigger shows just a picture, so this text is its accessible name and its tooltip.
        // If the picker passes no name, the text for a missing lead is used.
        const label = name ?? t(($) => $.lead.no_lead)
        return (
          <button type="button" aria-label={label} title={label} className="flex rounded-full">
            {type && id ? <ActorAvatar actorType={type} actorId={id} size="xs" profileLink={false} /> : <NoLead />}
          </button>
        )
      }}
    />
  )
}

/** Placeholder for a project without a lead, in the size of an avatar. */
export const NoLead = () => (
  <span aria-hidden className="size-4 flex-none rounded-full border border-dashed border-input" />
)

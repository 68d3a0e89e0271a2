/*
 * Draws the title line of a board column, with a look that depends on the kind of group. Status
 * groups go to StatusHeading as a whole. The other kinds share the Heading layout and differ in
 * the sign before the title and in how the count is drawn.
 */
import { paletteColor } from '@quorvel/core/appearance/palette.ts'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import { clipsContent } from '@quorvel/ui/components/truncated-tooltip.tsx'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { FolderMinus, UserMinus } from 'lucide-react'
import type { ReactNode } from 'react'
import { ActorAvatar } from '../../../actors/actor-avatar.tsx'
import { ProjectIcon } from '../../../projects/components/project-icon.tsx'
import {
  groupActor,
  isProjectGroup,
  isPropertyGroup,
  isStatusGroup,
  type BoardGroup,
} from '../../grouping/board-group.ts'
import { StatusHeading } from '../../glyphs/status-heading.tsx'

/** Shows the column's title and number of issues. */
export function BoardGroupHeading({ group, count }: { group: BoardGroup; count: number }) {
  if (isStatusGroup(group)) return <StatusHeading status={group.status} count={count} />
  if (isPropertyGroup(group))
    return (
      <Heading
        sign={
          <span
            className="mx-0.5 size-2.5 flex-none rounded-full bg-input"
            style={{ backgroundColor: paletteColor(group.propertyOptionColor) }}
          />
        }
        title={group.title}
      >
        <Badge variant="secondary" className="tabular-nums">
          {count}
        </Badge>
      </Heading>
    )
  // With status and property groups returned above, the types leave project and assignee groups
  // here. ActorSign relies on that: a new kind of group needs its own branch before this point.
  return (
    <Heading
      sign={isProjectGroup(group) ? <ProjectSign group={group} /> : <ActorSign group={group} />}
      title={group.title}
    >
      <span className="text-caption font-normal text-faint-foreground tabular-nums">{count}</span>
    </Heading>
  )
}

const missing = 'size-4 flex-none text-faint-foreground'

/**
 * Without a project object the folder icon stands in, while the text still comes from the group's
 * title.
 */
const ProjectSign = ({ group: { project } }: { group: Extract<BoardGroup, { projectId: unknown }> }) =>
  project ? <ProjectIcon project={project} /> : <FolderMinus className={missing} />

function ActorSign({ group }: { group: Extract<BoardGroup, { assigneeId: unknown }> }) {
  const actor = groupActor(group)
  return actor ? (
    <ActorAvatar actorType={actor.type} actorId={actor.id} size="xs" showStatusDot />
  ) : (
    <UserMinus className={missing} />
  )
}

/**
 * The row may shrink below the width of its text (min-w-0), so a long title is cut off with an
 * ellipsis instead of pushing the count out. The tooltip then gives the full title.
 */
const Heading = ({ sign, title, children }: { sign: ReactNode; title: string; children: ReactNode }) => (
  <span className="flex min-w-0 items-center gap-2 text-label font-semibold">
    {sign}
    <DeferredTooltip content={title} shouldOpen={clipsContent} trigger={<span className="truncate">{title}</span>} />
    {children}
  </span>
)

/*
 * Splits a project's issues by assignee or by label and shows for each row how many are completed.
 * The figures come from the same query as those of the progress section, so the two share one
 * cached result and agree with each other. A toggle switches between two lists, which differ in
 * how they find a name and an icon, and both render the same kind of row. Nothing is filtered
 * here: a click only describes the row's issues as a filter and passes it to the parent.
 */
import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import type { ProjectProgressDetail } from '@quorvel/core/api/endpoints/projects.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { labelListOptions } from '@quorvel/core/labels/label-queries.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { projectProgressOptions } from '@quorvel/core/projects/project-progress.ts'
import type { ActorType } from '@quorvel/core/types/actor.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { SegmentedToggle } from '@quorvel/ui/components/segmented.tsx'
import { useQuery } from '@tanstack/react-query'
import { User } from 'lucide-react'
import { useState, type ReactNode } from 'react'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { ColorDot } from '../../appearance/color-dot.tsx'
import { ProgressPart } from './progress-section.tsx'

/** The filter that selects the issues of one row. */
export type BreakdownFilter =
  | { kind: 'assignee'; type: ActorType; id: string }
  | { kind: 'unassigned' }
  | { kind: 'label'; id: string }

interface BreakdownProps {
  /** Called on a click on a row, to show its issues. If undefined, the rows are plain text. */
  onFilter?: (filter: BreakdownFilter) => void
}

/** Lists how many issues each assignee or label has, and how many of them are completed. */
export function ProjectBreakdown({ project, onFilter }: BreakdownProps & { project: Project }) {
  const { t } = useT('projects')
  const { data: detail } = useQuery(projectProgressOptions(useWorkspaceId(), project.id))
  // Kept only while the component is mounted, so the breakdown starts with assignees each time.
  const [axis, setAxis] = useState<'assignee' | 'label'>('assignee')
  // Renders nothing while there is no detail, or if no issue counts. The return has to stay below
  // the hooks, which React needs to run in the same order on each render.
  if (!detail || detail.progress.scope === 0) return null
  return (
    <div className="flex flex-col gap-2 pt-1 pb-2">
      <SegmentedToggle
        label={t(($) => $.detail.section_breakdown)}
        value={axis}
        onChange={setAxis}
        options={[
          ['assignee', t(($) => $.detail.progress_panel.axis_assignee)],
          ['label', t(($) => $.detail.progress_panel.axis_label)],
        ]}
      />
      {axis === 'assignee' ? (
        <AssigneeBreakdown rows={detail.by_assignee} onFilter={onFilter} />
      ) : (
        <LabelBreakdown rows={detail.by_label} onFilter={onFilter} />
      )}
    </div>
  )
}

/**
 * A row that lacks the assignee's type or id is shown as unassigned. Its key 'none' can't clash
 * with the others, which contain a colon, but there may be only one such row, or the keys would
 * repeat.
 */
function AssigneeBreakdown({ rows, onFilter }: BreakdownProps & { rows: ProjectProgressDetail['by_assignee'] }) {
  const { t } = useT('projects')
  const { getActorName } = useActorName()
  // Without onFilter, the expression for onClick gives undefined and not a function that does
  // nothing. BreakdownRow relies on this to tell plain rows from clickable ones.
  return (
    <ul aria-label={t(($) => $.detail.progress_panel.by_assignee)}>
      {rows.map(({ assignee_type: type, assignee_id: id, ...figures }) =>
        type && id ? (
          <BreakdownRow
            key={`${type}:${id}`}
            {...figures}
            icon={<ActorAvatar actorType={type} actorId={id} size="xs" profileLink={false} />}
            name={getActorName(type, id)}
            tag={type === 'agent' ? t(($) => $.detail.progress_panel.agent_tag) : undefined}
            onClick={onFilter && (() => onFilter({ kind: 'assignee', type, id }))}
          />
        ) : (
          <BreakdownRow
            key="none"
            {...figures}
            icon={
              <span className="grid size-4 flex-none place-items-center rounded-full bg-muted text-muted-foreground">
                <User size={10} />
              </span>
            }
            name={t(($) => $.detail.progress_panel.unassigned)}
            onClick={onFilter && (() => onFilter({ kind: 'unassigned' }))}
          />
        ),
      )}
    </ul>
  )
}

function LabelBreakdown({ rows, onFilter }: BreakdownProps & { rows: ProjectProgressDetail['by_label'] }) {
  const { t } = useT('projects')
  // The rows carry only the ids of labels; names and colours are looked up in this list.
  const { data: labels } = useQuery(labelListOptions(useWorkspaceId()))
  if (rows.length === 0)
    return <p className="text-caption text-muted-foreground">{t(($) => $.detail.progress_panel.no_labels)}</p>
  return (
    <ul aria-label={t(($) => $.detail.progress_panel.by_label)}>
      {rows.map(({ label_id: id, ...figures }) => {
        // While the labels are loading, or if the id isn't among them, the row shows '…' and a
        // dashed ring. A row without an id gets the same ring, but the text for unlabeled issues.
        const label = labels?.find((one) => one.id === id)
        // The unlabeled row isn't clickable even with onFilter, because BreakdownFilter has no
        // kind for it. A row whose label hasn't been found is clickable, since the filter needs
        // only the id.
        return (
          <BreakdownRow
            key={id ?? 'none'}
            {...figures}
            icon={
              <span className="grid size-4 flex-none place-items-center">
                {label ? (
                  <ColorDot color={label.color} />
                ) : (
                  <span className="size-2 rounded-full border border-dashed border-input" />
                )}
              </span>
            }
            name={id ? (label?.name ?? '…') : t(($) => $.detail.progress_panel.unlabeled)}
            onClick={id && onFilter ? () => onFilter({ kind: 'label', id }) : undefined}
          />
        )
      })}
    </ul>
  )
}

interface BreakdownRowProps {
  icon: ReactNode
  name: string
  /**
   * Short text after the name, used to mark agents.
   */
  tag?: string
  completed: number
  /**
   * The number of issues in the row, against which the completed ones are measured.
   */
  scope: number
  onClick?: () => void
}

function BreakdownRow({ icon, name, tag, completed, scope, onClick }: BreakdownRowProps) {
  // Shared by the clickable and the plain form of the row. With 3 of 12 completed, the bar is
  // filled to 25%; a scope of 0 is caught and gives an empty bar. The bar is hidden from screen
  // readers, as the figures beside it say the same.
  const content = (
    <>
      {icon}
      <span className="min-w-0 flex-1 truncate text-left">
        {name}
        {tag && <span className="ml-1.5 text-micro text-faint-foreground">{tag}</span>}
      </span>
      <span aria-hidden className="h-1 w-16 flex-none overflow-hidden rounded-full bg-muted">
        <ProgressPart share={scope === 0 ? 0 : completed / scope} className="bg-info" />
      </span>
      <span className="w-11 flex-none text-right text-muted-foreground tabular-nums">
        {completed}/{scope}
      </span>
    </>
  )
  // Common to both forms. The button adds a negative margin and equal padding on each side, so its
  // hover background extends past the list while its content stays in line with that of plain
  // rows.
  const look = 'flex h-7 w-full items-center gap-2 text-caption'
  return (
    <li>
      {onClick ? (
        <button
          type="button"
          onClick={onClick}
          className={`${look} -mx-2 w-[calc(100%+1rem)] rounded-sm px-2 hover:bg-surface-hover`}
        >
          {content}
        </button>
      ) : (
        <div className={look}>{content}</div>
      )}
    </li>
  )
}

import { projectLastActivityAt } from '@quorvel/core/issues/surface/sidebar/sidebar-projects.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import { projectDueState } from '@quorvel/core/projects/project-due-state.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { useMemo, type ComponentType } from 'react'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { CollectionEmptyValue, CollectionNameCell } from '../../layout/collection-list/collection-cells.tsx'
import type { CollectionColumn } from '../../layout/collection-list/collection-types.ts'
import { RelativeTime } from '../../layout/relative-time.tsx'
import { ArchivedProjectTag } from '../components/archived-project-tag.tsx'
import { ProjectIcon } from '../components/project-icon.tsx'
import { ProjectLeadPicker } from '../fields/lead-picker.tsx'
import { ProjectPriorityBadge, ProjectStatusBadge, type ProjectPatch } from '../fields/project-badges.tsx'
import { ProjectDate } from '../fields/project-date.tsx'
import { useChangeProject } from '../fields/use-change-project.ts'
import { ProjectProgressRing } from './project-progress-ring.tsx'

interface CellProps {
  project: Project
  handleUpdate: (patch: ProjectPatch) => void
}

function LeadCell({ project, handleUpdate }: CellProps) {
  const { lead_type: type, lead_id: id } = project
  return (
    <ProjectLeadPicker
      project={project}
      handleUpdate={handleUpdate}
      renderTrigger={(name) => (
        <button
          type="button"
          className="-mx-1 flex h-7 max-w-full items-center gap-2 rounded-sm px-1 enabled:hover:bg-accent"
        >
          {name === null || !type || !id ? (
            <CollectionEmptyValue />
          ) : (
            <>
              <ActorAvatar actorType={type} actorId={id} size="xs" profileLink={false} />
              <span className="truncate">{name}</span>
            </>
          )}
        </button>
      )}
    />
  )
}

/** `isReadOnly` is for guests: a click on a cell then opens the project instead of a menu. */
export function useProjectColumns(isReadOnly: boolean): CollectionColumn<Project>[] {
  const { t } = useT('projects')
  const locale = useLocale()
  const change = useChangeProject()
  return useMemo(() => {
    const createdFormat = new Intl.DateTimeFormat(locale)
    const editable = (Control: ComponentType<CellProps>): Pick<CollectionColumn<Project>, 'interactive' | 'cell'> => ({
      interactive: !isReadOnly,
      cell: (project) => (
        <div inert={isReadOnly}>
          <Control project={project} handleUpdate={(patch) => change(project, patch)} />
        </div>
      ),
    })
    return [
      {
        key: 'name',
        header: t(($) => $.table.name),
        width: 172,
        sortKey: 'name',
        cell: (project) => (
          <CollectionNameCell
            icon={<ProjectIcon project={project} />}
            title={project.title}
            titleTooltip={project.title}
            badges={project.archived_at && <ArchivedProjectTag />}
          />
        ),
      },
      {
        key: 'priority',
        header: t(($) => $.table.priority),
        width: 120,
        sortKey: 'priority',
        hideable: true,
        ...editable(ProjectPriorityBadge),
      },
      {
        key: 'status',
        header: t(($) => $.table.status),
        width: 120,
        sortKey: 'status',
        core: true,
        hideable: true,
        ...editable(ProjectStatusBadge),
      },
      {
        key: 'progress',
        header: t(($) => $.table.progress),
        width: 76,
        sortKey: 'progress',
        hideable: true,
        cell: (project) => <ProjectProgressRing project={project} />,
      },
      {
        key: 'lead',
        header: t(($) => $.table.lead),
        width: 132,
        hideable: true,
        ...editable(LeadCell),
      },
      {
        key: 'issues',
        header: t(($) => $.table.issues),
        width: 52,
        hideable: true,
        className: 'tabular-nums',
        cell: ({ issue_count: count }) => (count ? count : <CollectionEmptyValue />),
      },
      {
        key: 'start_date',
        header: t(($) => $.detail.prop_start_date),
        width: 96,
        sortKey: 'start_date',
        hideable: true,
        cell: ({ start_date: start }) => <ProjectDate value={start} />,
      },
      {
        key: 'due_date',
        header: t(($) => $.detail.prop_due_date),
        width: 96,
        sortKey: 'due_date',
        hideable: true,
        cell: (project) => <ProjectDate value={project.due_date} dueState={projectDueState(project)} />,
      },
      {
        key: 'last_activity',
        header: t(($) => $.table.last_activity),
        width: 104,
        sortKey: 'last_activity',
        hideable: true,
        cell: (project) => <RelativeTime date={projectLastActivityAt(project)} />,
      },
      {
        key: 'created',
        header: t(($) => $.table.created),
        width: 96,
        sortKey: 'created',
        hideable: true,
        className: 'tabular-nums',
        cell: ({ created_at: created }) =>
          Number.isNaN(Date.parse(created)) ? <CollectionEmptyValue /> : createdFormat.format(Date.parse(created)),
      },
    ]
  }, [t, locale, change, isReadOnly])
}

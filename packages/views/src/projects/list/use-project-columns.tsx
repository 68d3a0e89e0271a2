import { projectLastActivityAt } from '@quorvel/core/issues/surface/sidebar/sidebar-projects.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import { projectDueState } from '@quorvel/core/projects/project-due-state.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { useCallback, useMemo, type ReactNode } from 'react'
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

interface ProjectInlineCellProps {
  project: Project
  children: (handleUpdate: (patch: ProjectPatch) => void) => ReactNode
}

/** Gives the controls of a cell the function that changes the cell's project. */
export function ProjectInlineCell({ project: { id }, children }: ProjectInlineCellProps) {
  const change = useChangeProject()
  const handleUpdate = useCallback((patch: ProjectPatch) => change({ id, ...patch }), [change, id])
  return children(handleUpdate)
}

function LeadCell({ project, handleUpdate }: { project: Project; handleUpdate: (patch: ProjectPatch) => void }) {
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

export function useProjectColumns(): CollectionColumn<Project>[] {
  const { t } = useT('projects')
  const locale = useLocale()
  return useMemo(() => {
    const createdFormat = new Intl.DateTimeFormat(locale)
    return [
      {
        key: 'name',
        header: t(($) => $.table.name),
        width: 196,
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
        width: 104,
        sortKey: 'priority',
        hideable: true,
        interactive: true,
        cell: (project) => (
          <ProjectInlineCell project={project}>
            {(handleUpdate) => <ProjectPriorityBadge {...{ project, handleUpdate }} align="start" />}
          </ProjectInlineCell>
        ),
      },
      {
        key: 'status',
        header: t(($) => $.table.status),
        width: 104,
        sortKey: 'status',
        core: true,
        hideable: true,
        interactive: true,
        cell: (project) => (
          <ProjectInlineCell project={project}>
            {(handleUpdate) => <ProjectStatusBadge {...{ project, handleUpdate }} align="start" />}
          </ProjectInlineCell>
        ),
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
        width: 136,
        hideable: true,
        interactive: true,
        cell: (project) => (
          <ProjectInlineCell project={project}>
            {(handleUpdate) => <LeadCell {...{ project, handleUpdate }} />}
          </ProjectInlineCell>
        ),
      },
      {
        key: 'issues',
        header: t(($) => $.table.issues),
        width: 56,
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
  }, [t, locale])
}

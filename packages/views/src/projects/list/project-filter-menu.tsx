/*
 * Offers filters by status, priority and lead in the shared `CollectionFilterMenu`. In each
 * section `valuesOf` tells the menu which values a project has. Status and priority come with a
 * fixed list of options, while leads have none here and are described one value at a time by
 * `optionOf`. The chosen filters and the function that toggles them belong to the caller.
 */
import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { parseActorValue } from '@quorvel/core/issues/filters/actor-value.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { leadFilterValue } from '@quorvel/core/projects/project-rows.ts'
import type { ProjectView } from '@quorvel/core/projects/project-view-store.ts'
import { PROJECT_PRIORITY_ORDER, PROJECT_STATUS_ORDER } from '@quorvel/core/projects/project-vocabulary.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { CircleDot, CircleUser, SignalHigh } from 'lucide-react'
import { actorOption } from '../../actors/actor-with-name.tsx'
import { CollectionFilterMenu } from '../../layout/collection-list/collection-filter-menu.tsx'
import { ProjectPriorityLabel, ProjectStatusLabel } from '../fields/project-value-menus.tsx'

interface ProjectFilterMenuProps extends Pick<ProjectView, 'filters' | 'toggleFilter'> {
  /** All projects before filtering, to count them for each filter value. */
  projects: readonly Project[]
}

export function ProjectFilterMenu({ filters, toggleFilter, projects }: ProjectFilterMenuProps) {
  const { t } = useT('projects')
  const { getActorName } = useActorName()
  return (
    <CollectionFilterMenu
      filters={filters}
      onToggleFilter={toggleFilter}
      rows={projects}
      sections={[
        {
          dimension: 'statuses',
          icon: CircleDot,
          label: t(($) => $.table.status),
          // The menu expects a list of values for each row, so a single value is wrapped in an
          // array, here and in the other sections.
          valuesOf: ({ status }) => [status],
          options: PROJECT_STATUS_ORDER.map((status) => ({
            value: status,
            label: <ProjectStatusLabel status={status} />,
          })),
        },
        {
          dimension: 'priorities',
          icon: SignalHigh,
          label: t(($) => $.table.priority),
          // A missing priority is counted as `none`, so that projects without one have a value
          // too.
          valuesOf: ({ priority }) => [priority ?? 'none'],
          options: PROJECT_PRIORITY_ORDER.map((priority) => ({
            value: priority,
            label: <ProjectPriorityLabel priority={priority} />,
          })),
        },
        {
          dimension: 'leads',
          icon: CircleUser,
          label: t(($) => $.table.lead),
          // `ProjectGroupsBoard` builds the keys of its lead columns with the same function, so a
          // lead has the same string as a filter value and as a column.
          valuesOf: (project) => [leadFilterValue(project)],
          optionOf(value) {
            // The value is taken apart again to look up the actor's name. If it can't be parsed,
            // the raw value becomes the label, so that the option still has a text.
            const lead = parseActorValue(value)
            return lead ? actorOption(lead.type, lead.id, getActorName(lead.type, lead.id)) : { label: value }
          },
          empty: <p className="px-2 py-1.5 text-label font-normal text-muted-foreground">{t(($) => $.lead.no_lead)}</p>,
        },
      ]}
    />
  )
}

/*
 * Renders a searchable submenu of the workspace's projects, below a row for issues without a
 * project. The caller holds the state of that row apart from the project ids, as flags and a
 * count. The code therefore merges them under `FILTER_NONE_VALUE` on the way into the list, and
 * splits them again when a row is toggled.
 */
import { FILTER_NONE_VALUE } from '@quorvel/core/issues/filters/dimensions.ts'
import { useNameMatch } from '@quorvel/core/lib/pinyin.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { projectListOptions } from '@quorvel/core/projects/project-list.ts'
import { useQuery } from '@tanstack/react-query'
import { FolderMinus } from 'lucide-react'
import { ProjectIcon } from '../../../projects/components/project-icon.tsx'
import { SubmenuPanel } from '../../menu/submenu-panel.tsx'
import { FilterValueList } from '../value-list.tsx'
import { type FixedFilterProps, withNoneCount, withNoneValue } from './none-value.ts'

interface ProjectSubContentProps extends FixedFilterProps {
  counts?: ReadonlyMap<string, number>
  selected: readonly string[]
  onToggle: (projectId: string) => void
  includeNoProject: boolean
  onToggleNoProject: () => void
  noProjectCount?: number
  fixedIds?: ReadonlySet<string>
  noProjectFixed?: boolean
}

/** English search terms that find the first row in all languages. */
const NO_PROJECT_WORDS = ['no project', 'unassigned']

/** The submenu for filtering by projects. */
export function ProjectSubContent({
  counts,
  selected,
  onToggle,
  includeNoProject,
  onToggleNoProject,
  noProjectCount = 0,
  fixedIds,
  noProjectFixed = false,
  fixedTitle,
}: ProjectSubContentProps) {
  const { t } = useT('issues')
  // While the query has no data, `projects` is an empty array, so the row for no project can
  // already be used.
  const { data: projects = [] } = useQuery({
    ...projectListOptions(useWorkspaceId()),
    select: (list) => list.projects,
  })
  // An empty query is contained in every search term, so this row is shown before anything is
  // typed, and "unas" finds it through "unassigned". Because of `isNone`, the list doesn't count
  // it as a result: if no title matches "unassigned", the note about missing results appears below
  // this row.
  const none = {
    value: FILTER_NONE_VALUE,
    label: t(($) => $.filters.no_project),
    icon: <FolderMinus size={14} />,
    isNone: true,
  }
  const nameMatches = useNameMatch()
  return (
    <SubmenuPanel>
      <FilterValueList
        groupsFor={(query) => [
          { values: NO_PROJECT_WORDS.some((words) => words.includes(query)) ? [none] : [] },
          {
            values: projects
              .filter(({ title }) => nameMatches(title, query))
              .map((project) => ({ value: project.id, label: project.title, icon: <ProjectIcon project={project} /> })),
          },
        ]}
        selected={withNoneValue(selected, includeNoProject)}
        counts={withNoneCount(counts, noProjectCount)}
        fixed={withNoneValue(fixedIds, noProjectFixed)}
        fixedTitle={fixedTitle}
        onToggle={(value) => (value === FILTER_NONE_VALUE ? onToggleNoProject() : onToggle(value))}
      />
    </SubmenuPanel>
  )
}

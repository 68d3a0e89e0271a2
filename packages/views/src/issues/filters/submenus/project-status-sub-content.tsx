import { PROJECT_STATUS_ORDER } from '@quorvel/core/projects/project-vocabulary.ts'
import { useProjectStatusLabels } from '../../../projects/components/project-status-config.ts'
import { ProjectStatusDot } from '../use-filter-value-catalog.tsx'
import { FilterItems } from '../value-list.tsx'
import type { FixedFilterProps } from './none-value.ts'

interface ProjectStatusSubContentProps extends FixedFilterProps {
  selected: readonly string[]
  onToggle: (status: string) => void
  fixedStatuses?: ReadonlySet<string>
}

/** The submenu for filtering by the status of projects. */
export function ProjectStatusSubContent({
  selected,
  onToggle,
  fixedStatuses,
  fixedTitle,
}: ProjectStatusSubContentProps) {
  const labels = useProjectStatusLabels()
  return (
    <FilterItems
      values={PROJECT_STATUS_ORDER.map((status) => ({
        value: status,
        label: labels[status] ?? status,
        icon: <ProjectStatusDot status={status} />,
      }))}
      selected={new Set(selected)}
      fixed={fixedStatuses}
      fixedTitle={fixedTitle}
      onToggle={onToggle}
    />
  )
}

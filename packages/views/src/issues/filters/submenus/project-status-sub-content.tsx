/*
 * Shows the project statuses of the filter value catalog as checkable menu items, and passes
 * `false` to the catalog because these values come from constants and don't need people, projects
 * or labels to be loaded.
 */
import { useFilterValueCatalog } from '../use-filter-value-catalog.tsx'
import { FilterItems } from '../value-list.tsx'
import type { FixedFilterProps } from './none-value.ts'

interface ProjectStatusSubContentProps extends FixedFilterProps {
  selected: readonly string[]
  onToggle: (status: string) => void
  fixedStatuses?: ReadonlySet<string>
}

/** The submenu for filtering by the status of projects. */
export const ProjectStatusSubContent = ({ selected, fixedStatuses, ...props }: ProjectStatusSubContentProps) => (
  <FilterItems
    {...props}
    values={useFilterValueCatalog(false)('projectStatus')}
    selected={new Set(selected)}
    fixed={fixedStatuses}
  />
)

import type { Project } from '../../../types/project.ts'
import type { SidebarProjectSettings } from './settings.ts'

export const projectLastActivityAt = ({ updated_at, created_at }: Pick<Project, 'updated_at' | 'created_at'>): string =>
  updated_at ?? created_at

type Order = (one: Project, other: Project) => number

const newestFirst =
  (timeOf: (project: Project) => string): Order =>
  (one, other) => {
    const [first, second] = [timeOf(one), timeOf(other)]
    if (first === second) return 0
    return first > second ? -1 : 1
  }

/** The visible projects of the work panel, in order. */
export function sidebarProjects(
  projects: readonly Project[],
  { ordering, statuses, onlyMine }: SidebarProjectSettings,
  manualOrder: readonly string[],
  userId: string | undefined,
): Project[] {
  const places = new Map(manualOrder.map((id, place) => [id, place]))
  const placeOf = ({ id }: Project) => places.get(id) ?? manualOrder.length
  const orders: Record<SidebarProjectSettings['ordering'], Order> = {
    name: (one, other) => one.title.localeCompare(other.title),
    updated: newestFirst(projectLastActivityAt),
    created: newestFirst(({ created_at }) => created_at),
    manual: (one, other) => placeOf(one) - placeOf(other),
  }
  const isMine = ({ lead_type, lead_id }: Project) =>
    userId !== undefined && lead_type === 'member' && lead_id === userId
  return projects
    .filter((project) => !project.archived_at && statuses.includes(project.status) && (!onlyMine || isMine(project)))
    .toSorted(orders[ordering])
}

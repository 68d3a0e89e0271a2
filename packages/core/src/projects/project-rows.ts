/*
 * Decides which projects the projects page shows, in what order, and under which board column. The
 * functions are pure and return new arrays, so a list can be filtered, sorted and then grouped,
 * and each group keeps the order it was given. A lead is written as type:id both in filters and in
 * column keys, and that key is split again when a project is moved to another column. In columns,
 * a missing value becomes none.
 */
import { passesFilter } from '../collections/passes-filter.ts'
import { projectLastActivityAt } from '../issues/surface/sidebar/sidebar-projects.ts'
import type { Project } from '../types/project.ts'
import { getProjectProgress } from './project-progress.ts'
import type { ProjectGrouping, ProjectSortField, ProjectView } from './project-view-store.ts'
import { PROJECT_PRIORITY_ORDER, PROJECT_STATUS_ORDER } from './project-vocabulary.ts'

export const PROJECT_SCOPES = ['active', 'mine', 'archived'] as const
export type ProjectScope = (typeof PROJECT_SCOPES)[number]

export function inScope(
  { archived_at: archivedAt, lead_type: leadType, lead_id: leadId }: Project,
  scope: ProjectScope,
  userId: string | null | undefined,
): boolean {
  if (scope === 'archived') return Boolean(archivedAt)
  // In the mine scope only a member lead counts, so an agent whose id equals the user's does not
  // match.
  return !archivedAt && (scope === 'active' || (leadType === 'member' && leadId === userId))
}

/** The key of a project's lead in filters and board columns. */
export const leadFilterValue = ({ lead_type: type, lead_id: id }: Pick<Project, 'lead_type' | 'lead_id'>) =>
  type && id ? `${type}:${id}` : undefined

interface ProjectFilter extends Pick<ProjectView, 'search' | 'filters'> {
  scope: ProjectScope
  userId: string | null | undefined
}

/**
 * A project must pass every condition. One without a priority is matched as none, while one
 * without a lead is passed on as undefined.
 */
export function filterProjects(
  projects: readonly Project[],
  { scope, userId, search, filters: { statuses, priorities, leads } }: ProjectFilter,
): Project[] {
  const wanted = search.toLowerCase()
  return projects.filter(
    (project) =>
      inScope(project, scope, userId) &&
      project.title.toLowerCase().includes(wanted) &&
      passesFilter(statuses, project.status) &&
      passesFilter(priorities, project.priority ?? 'none') &&
      passesFilter(leads, leadFilterValue(project)),
  )
}

type Order = (a: Project, b: Project) => number

/** Unknown values from a newer server are last. */
const rankIn = (order: readonly string[], value: string | undefined) => {
  // A missing value is looked up as none, which has index 4 among the priorities. An unrecognised
  // priority gets the list's length, 5, and so comes after it.
  const rank = order.indexOf(value ?? 'none')
  return rank === -1 ? order.length : rank
}
/**
 * Compares code units and not by locale, which gives time order for ISO dates written in the same
 * format.
 */
const byText = (textOf: (project: Project) => string): Order => {
  return (a, b) => (textOf(a) === textOf(b) ? 0 : textOf(a) < textOf(b) ? -1 : 1)
}

/** Projects without the date are last in both directions. */
const byDate =
  (field: 'start_date' | 'due_date', direction: number): Order =>
  ({ [field]: a }, { [field]: b }) => {
    // The direction is left out here, because multiplying this result by -1 would bring undated
    // projects to the front. If only the first date is missing it gives 1 - 0 = 1, and if both
    // are, 0.
    if (!a || !b) return Number(!a) - Number(!b)
    return a === b ? 0 : (a < b ? -1 : 1) * direction
  }

export function sortProjects(
  projects: readonly Project[],
  field: ProjectSortField,
  sortDirection: 'asc' | 'desc',
): Project[] {
  const direction = sortDirection === 'asc' ? 1 : -1
  const byTitle: Order = (a, b) => a.title.localeCompare(b.title)
  // Only the main comparison is reversed. When it gives 0, the title decides, ascending in both
  // directions.
  const directed =
    (order: Order): Order =>
    (a, b) =>
      order(a, b) * direction || byTitle(a, b)
  const orders: Record<ProjectSortField, Order> = {
    name: (a, b) => byTitle(a, b) * direction,
    priority: directed(
      (a, b) => rankIn(PROJECT_PRIORITY_ORDER, a.priority) - rankIn(PROJECT_PRIORITY_ORDER, b.priority),
    ),
    status: directed((a, b) => rankIn(PROJECT_STATUS_ORDER, a.status) - rankIn(PROJECT_STATUS_ORDER, b.status)),
    progress: directed((a, b) => getProjectProgress(a).percent - getProjectProgress(b).percent),
    // Not wrapped in directed, because byDate has already applied the direction and a second
    // multiplication would undo it.
    start_date: (a, b) => byDate('start_date', direction)(a, b) || byTitle(a, b),
    due_date: (a, b) => byDate('due_date', direction)(a, b) || byTitle(a, b),
    last_activity: directed(byText(projectLastActivityAt)),
    // Has no title as tie-breaker, so projects with equal times keep their incoming order, as
    // toSorted is stable.
    created: (a, b) => byText(({ created_at }) => created_at)(a, b) * direction,
  }
  return projects.toSorted(orders[field])
}

const NONE = 'none'
const nothingFiled: ReadonlyMap<string, string> = new Map()

/** The key of the board column that contains a project. */
export function projectGroupKey(
  project: Project,
  field: ProjectGrouping,
  folderOf: ReadonlyMap<string, string> = nothingFiled,
): string {
  switch (field) {
    case 'status':
      return project.status
    case 'priority':
      return project.priority ?? NONE
    case 'folder':
      return folderOf.get(project.id) ?? NONE
    case 'lead':
      return leadFilterValue(project) ?? NONE
  }
}

export interface ProjectGroup {
  key: string
  projects: Project[]
}

/**
 * Groups projects by the given keys. Projects without a matching key are omitted, except that those in an unlisted
 * folder count as unfiled.
 */
export function groupProjects(
  projects: readonly Project[],
  field: ProjectGrouping,
  keys: readonly string[],
  folderOf?: ReadonlyMap<string, string>,
): ProjectGroup[] {
  // Each key gets its array up front, so empty columns appear too and the result follows the order
  // of the keys.
  const groups = new Map<string, Project[]>(keys.map((key) => [key, []]))
  for (const project of projects) {
    // With the keys f and none, a project filed under deleted finds no group and goes to none. If
    // none is not among the keys either, it is dropped.
    const group = groups.get(projectGroupKey(project, field, folderOf))
    ;(group ?? (field === 'folder' ? groups.get(NONE) : undefined))?.push(project)
  }
  return [...groups].map(([key, held]) => ({ key, projects: held }))
}

/** The changes to a project that is moved to a column. Folders are stored separately and handled elsewhere. */
export function projectGroupPatch(
  field: Exclude<ProjectGrouping, 'folder'>,
  key: string,
): Partial<Pick<Project, 'status' | 'priority' | 'lead_type' | 'lead_id'>> {
  if (field === 'status') return { status: key as Project['status'] }
  if (field === 'priority') return { priority: key }
  // Splitting at the first colon turns agent:fern into agent and fern, and keeps an id that
  // contains colons whole. A key without a colon, such as none, clears both lead fields together.
  const at = key.indexOf(':')
  if (at === -1) return { lead_type: null, lead_id: null }
  return { lead_type: key.slice(0, at) as NonNullable<Project['lead_type']>, lead_id: key.slice(at + 1) }
}

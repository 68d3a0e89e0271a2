import type { Folder, Project } from '../../../types/project.ts'
import type { SidebarProjectSettings } from './settings.ts'

/** The id in the manual order for the row of issues without a project. */
export const NO_PROJECT_ORDER_ID = 'no-project'

export type SidebarProjectRow =
  | { kind: 'no_project'; id: typeof NO_PROJECT_ORDER_ID }
  | { kind: 'folder'; id: string; folder: Folder; projects: Project[] }
  | { kind: 'project'; id: string; project: Project }

const byName = (one: Folder, other: Folder) => one.name.localeCompare(other.name)

/**
 * Sorts by a manual order. `placeOf` returns the position of entries that aren't in the order. A negative one places
 * them first.
 */
function inManualOrder<Entry extends { id: string }>(
  entries: readonly Entry[],
  manualOrder: readonly string[],
  placeOf: (entry: Entry, index: number) => number,
): Entry[] {
  const places = new Map(manualOrder.map((id, place) => [id, place]))
  return entries
    .map((entry, index) => ({ entry, place: places.get(entry.id) ?? placeOf(entry, index) }))
    .toSorted((one, other) => one.place - other.place)
    .map(({ entry }) => entry)
}

/**
 * The top-level rows of the work panel's project tree. `shown` contains the visible projects in order. `folderOf`
 * covers all projects, including hidden ones.
 */
export function sidebarProjectRows(
  shown: readonly Project[],
  folders: readonly Folder[],
  folderOf: ReadonlyMap<string, string>,
  { showNoProject, ordering }: Pick<SidebarProjectSettings, 'showNoProject' | 'ordering'>,
  manualOrder: readonly string[],
): SidebarProjectRow[] {
  const contents = new Map<string, Project[]>(folders.map(({ id }) => [id, []]))
  const loose: Project[] = []
  for (const project of shown) (contents.get(folderOf.get(project.id) ?? '') ?? loose).push(project)

  const used = new Set(folderOf.values())
  const rows: SidebarProjectRow[] = [
    ...(showNoProject ? [{ kind: 'no_project', id: NO_PROJECT_ORDER_ID } as const] : []),
    ...folders.toSorted(byName).flatMap((folder) => {
      const projects = contents.get(folder.id) ?? []
      // An empty folder is shown, so that projects can be added to it. A folder whose projects are all filtered out is
      // hidden.
      const isListed = projects.length > 0 || !used.has(folder.id)
      return isListed ? { kind: 'folder' as const, id: folder.id, folder, projects } : []
    }),
    ...loose.map((project) => ({ kind: 'project' as const, id: project.id, project })),
  ]
  if (ordering !== 'manual') return rows
  return inManualOrder(rows, manualOrder, ({ kind }, index) =>
    kind === 'project' ? manualOrder.length + index : index - rows.length,
  )
}

/** All folders in the work panel's order, for pickers. */
export function sidebarFolderOrder(
  folders: readonly Folder[],
  { ordering }: Pick<SidebarProjectSettings, 'ordering'>,
  manualOrder: readonly string[],
): Folder[] {
  const sorted = folders.toSorted(byName)
  return ordering === 'manual' ? inManualOrder(sorted, manualOrder, (_folder, index) => index - sorted.length) : sorted
}

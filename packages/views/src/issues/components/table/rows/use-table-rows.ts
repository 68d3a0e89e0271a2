/*
 * Turns the branches read so far and the folded keys of the view into the table's flat list of
 * rows. The work is a chain of memos, from groups to rows to issues and ids, so a change redoes
 * only the steps after it.
 */
import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { useMemo } from 'react'
import { useGroupLabels } from '../../../utils/groups/group-labels.ts'
import { groupOf } from '../../../utils/groups/group-of.ts'
import { useViewStore } from '../../../surface/context/view-store.tsx'
import type { TableBranches } from '../branches/use-table-branches.ts'
import { useProperties } from '../use-properties.ts'
import { buildTableRows } from './table-rows.ts'

interface TableRowsInput {
  branches: TableBranches
  hierarchy: boolean
  projectMap: ReadonlyMap<string, Project>
}

/** The rows of the table, and the issues on them. */
export function useTableRows({ branches, hierarchy, projectMap }: TableRowsInput) {
  const { getActorName } = useActorName()
  const { properties } = useProperties()
  const labels = useGroupLabels()
  const groups = useMemo(() => {
    const names = { getActorName, projectMap, properties, labels }
    return new Map(
      branches.serverGroups.flatMap((descriptor) => {
        // A descriptor that yields no group is left out of the map, and buildTableRows then skips
        // that group together with its issues.
        const group = groupOf(descriptor, names)
        return group ? [[descriptor.key, group] as const] : []
      }),
    )
  }, [branches.serverGroups, getActorName, projectMap, properties, labels])

  // The store holds lists. They become sets inside the memo below, which would otherwise see new
  // sets at each render and never keep its result.
  const collapsedGroups = useViewStore((state) => state.tableCollapsedGroups)
  const collapsedParents = useViewStore((state) => state.tableCollapsedParents)
  const rows = useMemo(
    () =>
      buildTableRows({
        branches,
        groups,
        hierarchy,
        collapsedGroups: new Set(collapsedGroups),
        collapsedParents: new Set(collapsedParents),
      }),
    [branches, groups, hierarchy, collapsedGroups, collapsedParents],
  )
  // Other kinds of row carry no issue, so a place in ids is not a place in rows: a group row
  // followed by a and b gives the ids [a, b].
  return useMemo(() => {
    const issues: Issue[] = []
    for (const row of rows) if (row.kind === 'issue') issues.push(row.issue)
    return { rows, issues, ids: issues.map(({ id }) => id) }
  }, [rows])
}

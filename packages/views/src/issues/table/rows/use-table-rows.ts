import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { useSameList } from '@quorvel/core/issues/surface/branches/use-same-list.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { useMemo, useState } from 'react'
import { useAreRowsHeld } from '../../../popups/held-rows.ts'
import { useGroupLabels } from '../../grouping/group-labels.ts'
import { groupOf } from '../../grouping/group-of.ts'
import { useHeldIssues } from '../../grouping/use-held-issues.ts'
import { useViewStore } from '../../surface/context/view-store.tsx'
import type { TableBranches } from '../branches/use-table-branches.ts'
import { useProperties } from '../use-properties.ts'
import { createRowHolder, createRowJoiner, type TableRows } from './table-rows.ts'

interface TableRowsInput {
  branches: TableBranches
  hierarchy: boolean
  projectMap: ReadonlyMap<string, Project>
}

/** Returns the rows of the table and their issues. While they are held, none is added, removed or moved. */
export function useTableRows({ branches, hierarchy, projectMap }: TableRowsInput): TableRows {
  const { getActorName } = useActorName()
  const { properties } = useProperties()
  const labels = useGroupLabels()
  const groups = useMemo(() => {
    const names = { getActorName, projectMap, properties, labels }
    return new Map(
      branches.serverGroups.flatMap((descriptor) => {
        const group = groupOf(descriptor, names)
        return group ? [[descriptor.key, group] as const] : []
      }),
    )
  }, [branches.serverGroups, getActorName, projectMap, properties, labels])

  const collapsedGroups = useViewStore((state) => state.tableCollapsedGroups)
  const collapsedParents = useViewStore((state) => state.tableCollapsedParents)
  const areRowsHeld = useAreRowsHeld()
  const [join] = useState(createRowJoiner)
  const [hold] = useState(createRowHolder)
  const keepIssues = useSameList<Issue>()
  const keepIds = useSameList<string>()
  const joined = useMemo(() => {
    const collapsed = { collapsedGroups: new Set(collapsedGroups), collapsedParents: new Set(collapsedParents) }
    return join({ branches, groups, hierarchy, ...collapsed })
  }, [join, branches, groups, hierarchy, collapsedGroups, collapsedParents])
  const { issues: current } = useHeldIssues(joined.issues)
  return useMemo(() => {
    const { rows, issues, ids } = hold({ ...joined, issues: current }, areRowsHeld)
    return { rows, issues: keepIssues(issues), ids: keepIds(ids) }
  }, [joined, current, hold, areRowsHeld, keepIssues, keepIds])
}

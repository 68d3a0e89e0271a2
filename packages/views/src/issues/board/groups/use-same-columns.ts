import { isSameList } from '@quorvel/core/issues/surface/branches/fold-branch.ts'
import { replaceEqualDeep } from '@tanstack/react-query'
import { useMemo, useState } from 'react'
import type { BoardGroup, ColumnMap } from '../../grouping/board-group.ts'

// Columns without changes keep the identity of their group and id list, so that they don't re-render.

export const useSameGroups = (groups: readonly BoardGroup[]) => useKept(groups, replaceEqualDeep)

export const useSameColumns = (columns: ColumnMap) => useKept(columns, keepLists)

const keepLists = (held: ColumnMap, next: ColumnMap): ColumnMap =>
  Object.fromEntries(
    Object.entries(next).map(([id, ids]) => [id, held[id] && isSameList(held[id], ids) ? held[id] : ids]),
  )

function useKept<T>(value: T, keepParts: (held: T, next: T) => T): T {
  const [keep] = useState(() => {
    let held = value
    return (next: T) => (held = keepParts(held, next))
  })
  return useMemo(() => keep(value), [keep, value])
}

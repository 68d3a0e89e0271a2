import { inboxRowKey } from '@quorvel/core/inbox/filters/inbox-rows.ts'
import { type FilteredInboxRows, useFilteredInboxRows } from '@quorvel/core/inbox/use-filtered-inbox-rows.ts'
import { useSidebarTreeStore } from '@quorvel/core/issues/stores/sidebar-tree-store.ts'
import type { InboxItem } from '@quorvel/core/types/inbox.ts'
import { useMemo, useState } from 'react'
import { limitSectionRows } from './section-limit.ts'

export interface InboxSectionRows {
  list: FilteredInboxRows
  rows: readonly InboxItem[]
  /** The rows to render: the first `limit` ones, or all if `expanded` is true. */
  displayed: readonly InboxItem[]
  expanded: boolean
  setExpanded: (expanded: boolean) => void
  limit: number
  collapsed: boolean
  /** The key of the row whose notification is open on the page. */
  openKey: string | null
}

/** Returns the rows of the inbox section. The list is shortened again when the workspace changes. */
export function useInboxSectionRows(wsId: string, openKey: string | null): InboxSectionRows {
  const list = useFilteredInboxRows(wsId, openKey)
  const { limit } = useSidebarTreeStore((tree) => tree.inboxSettings)
  const collapsed = useSidebarTreeStore((tree) => tree.inboxCollapsed)
  const [expandedWs, setExpandedWs] = useState<string | null>(null)
  const { rows } = list
  const expanded = expandedWs !== null && expandedWs === wsId
  const displayed = useMemo(() => {
    if (expanded) return rows
    return limitSectionRows(rows, limit, openKey === null ? -1 : rows.findIndex((row) => inboxRowKey(row) === openKey))
  }, [expanded, rows, limit, openKey])
  return {
    list,
    rows,
    displayed,
    expanded,
    setExpanded: (next) => setExpandedWs(next ? wsId : null),
    limit,
    collapsed,
    openKey,
  }
}

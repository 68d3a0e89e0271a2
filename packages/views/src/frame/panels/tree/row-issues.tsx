import { useSidebarTreeStore } from '@quorvel/core/issues/stores/sidebar-tree-store.ts'
import { sidebarIssuesOptions } from '@quorvel/core/issues/queries/sidebar-issues.ts'
import type { SidebarRequest } from '@quorvel/core/issues/surface/sidebar/row-requests.ts'
import type { QueryClient } from '@tanstack/react-query'
import { useCallback, useId, type ReactNode, type RefObject } from 'react'
import { PanelDisclosure } from '../../../layout/panel-disclosure.tsx'
import { SIDEBAR_FIRST_PAGE } from './sidebar-issue-list.tsx'

/** Whether a row of the tree is open, and its controls' part in that. `key` names the row in the sidebar's store. */
export function useTreeExpansion(key: string) {
  const expanded = useSidebarTreeStore((tree) => tree.expanded.includes(key))
  const onExpandedChange = useCallback((next: boolean) => useSidebarTreeStore.getState().setExpanded(key, next), [key])
  return { expanded, onExpandedChange, listId: useId() }
}

interface RowIssuesProps<Control extends HTMLElement> {
  expanded: boolean
  onExpandedChange: (expanded: boolean) => void
  /** The row's link or button, which gets the focus when the list is closed from inside. */
  control: RefObject<Control | null>
  /** Mounted while the row is open only, so that a closed row reads nothing. */
  children: (onCollapse: () => void) => ReactNode
}

/** The list under a row, which opens and closes with it. */
export function RowIssues<Control extends HTMLElement>({
  expanded,
  onExpandedChange,
  control,
  children,
}: RowIssuesProps<Control>) {
  return (
    <PanelDisclosure open={expanded}>
      {children(() => {
        onExpandedChange(false)
        control.current?.focus()
      })}
    </PanelDisclosure>
  )
}

/** Loads the first issues of a row whose control is pointed at. */
export function prefetchRowIssues(cache: QueryClient, wsId: string, source: string, request: SidebarRequest | null) {
  if (!request) return
  const list = sidebarIssuesOptions(wsId, source, request, SIDEBAR_FIRST_PAGE)
  void cache.prefetchQuery({ ...list, staleTime: 10_000 })
}

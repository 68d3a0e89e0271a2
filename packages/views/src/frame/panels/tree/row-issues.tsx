import { useSidebarTreeStore } from '@quorvel/core/issues/stores/sidebar-tree-store.ts'
import { sidebarIssuesOptions } from '@quorvel/core/issues/queries/sidebar-issues.ts'
import type { SidebarRequest } from '@quorvel/core/issues/surface/sidebar/row-requests.ts'
import type { QueryClient } from '@tanstack/react-query'
import { useCallback, useId, type ReactNode, type RefObject } from 'react'
import { PanelDisclosure } from '../../../layout/panel-disclosure.tsx'
import { SIDEBAR_FIRST_PAGE } from './sidebar-issue-list.tsx'

/**
 * Returns whether a row of the tree is expanded, and the props for the controls that expand it. `key` identifies the
 * row in the sidebar's store.
 */
export function useTreeExpansion(key: string) {
  const expanded = useSidebarTreeStore((tree) => tree.expanded.includes(key))
  const onExpandedChange = useCallback((next: boolean) => useSidebarTreeStore.getState().setExpanded(key, next), [key])
  return { expanded, onExpandedChange, listId: useId() }
}

interface RowIssuesProps<Control extends HTMLElement> {
  expanded: boolean
  onExpandedChange: (expanded: boolean) => void
  /** The row's link or button. It gets the focus when the list is collapsed from inside. */
  control: RefObject<Control | null>
  /** Only rendered while the row is expanded, so that collapsed rows load nothing. */
  children: (onCollapse: () => void) => ReactNode
}

/** The collapsible list below a row. */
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

/** Loads the first issues of a row in advance. Called when the user hovers over the button that expands the row. */
export function prefetchRowIssues(cache: QueryClient, wsId: string, source: string, request: SidebarRequest | null) {
  if (!request) return
  const list = sidebarIssuesOptions(wsId, source, request, SIDEBAR_FIRST_PAGE)
  void cache.prefetchQuery({ ...list, staleTime: 10_000 })
}

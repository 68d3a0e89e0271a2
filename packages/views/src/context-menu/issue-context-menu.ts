import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { createContext, use, useEffect, type MouseEvent } from 'react'

export type OpenIssueContextMenu = (issue: Issue, event: MouseEvent) => void

/** A menu for several selected issues, which opens in place of the menu of one of them. */
export interface IssueBatchMenu {
  covers: (issueId: string) => boolean
  openAt: (point: { x: number; y: number }) => void
}

/** Provided by `IssueContextMenuProvider`, which holds one menu for all issues inside it. */
export const OpenIssueContextMenuContext = createContext<OpenIssueContextMenu | null>(null)

/** Takes a batch menu and returns the function that removes it again. */
export const RegisterIssueBatchMenuContext = createContext<((menu: IssueBatchMenu) => () => void) | null>(null)

/** Opens an issue's menu at the pointer. Null outside a provider: then don't handle the right-click. */
export const useOpenIssueContextMenu = (): OpenIssueContextMenu | null => use(OpenIssueContextMenuContext)

/** Offers a batch menu to the surrounding provider while the component is mounted. */
export function useRegisterIssueBatchMenu(menu: IssueBatchMenu): void {
  const register = use(RegisterIssueBatchMenuContext)
  const latest = useLatest(menu)
  useEffect(
    () =>
      register?.({
        covers: (issueId) => latest.current.covers(issueId),
        openAt: (point) => latest.current.openAt(point),
      }),
    [register, latest],
  )
}

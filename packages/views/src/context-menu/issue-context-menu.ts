import type { Issue } from '@quorvel/core/types/issue.ts'
import { createContext, use, type MouseEvent } from 'react'

export type OpenIssueContextMenu = (issue: Issue, event: MouseEvent) => void

/** Given by a view of issues, which has one menu for all of them. */
export const OpenIssueContextMenuContext = createContext<OpenIssueContextMenu | null>(null)

/** Opens an issue's menu at the pointer. Null where there is none: leave the right-click to whatever lies around. */
// placeholder: the menu of an issue, and of several chosen ones
export const useOpenIssueContextMenu = (): OpenIssueContextMenu | null => use(OpenIssueContextMenuContext)

import type { Issue } from '../../types/issue.ts'

/** A window of a long list, page by page. Every page carries the total of the whole window. */
export interface FlatData {
  pages: { issues: Issue[]; total: number }[]
  pageParams?: unknown[]
}

export interface SidebarList {
  issues: Issue[]
  total: number
}

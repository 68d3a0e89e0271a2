import { queryOptions } from '@tanstack/react-query'
import { api } from '../../api/client.ts'
import type { IssueTableQuery } from '../../types/issue-table.ts'
import type { Issue } from '../../types/issue.ts'
import type { SidebarList } from '../cache/issue-entries.ts'
import { issueKeys } from '../keys.ts'
import type { SidebarRequest } from '../surface/sidebar/row-requests.ts'

/** The server's limit for one table page. */
export const SIDEBAR_MAX_PAGE = 100

/** The first `limit` issues of a table query, and their total number. */
export async function listSidebarTableIssues(query: IssueTableQuery, limit: number): Promise<SidebarList> {
  const issues: Issue[] = []
  const here = api.here()
  for (let cursor: string | null = null; ;) {
    const page = await here.listIssueTableRows({
      query,
      group: { kind: 'none' },
      group_key: null,
      hierarchy: { enabled: false },
      parent_id: null,
      page: { limit: Math.min(limit - issues.length, SIDEBAR_MAX_PAGE), cursor },
    })
    issues.push(...page.rows.map(({ issue }) => issue))
    const isLast = !page.next_cursor || page.next_cursor === cursor || issues.length >= limit
    if (isLast) return { issues, total: page.total }
    cursor = page.next_cursor
  }
}

/** One list of the work panel. `source` identifies the list: a project, a view, or one of the default lists. */
export const sidebarIssuesOptions = (ws: string, source: string, request: SidebarRequest, limit: number) =>
  queryOptions({
    queryKey: issueKeys.sidebar(ws, source, request, limit),
    queryFn: () => listSidebarTableIssues(request.table, limit),
    enabled: ws !== '',
  })

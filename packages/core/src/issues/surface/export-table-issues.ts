/*
 * Follows a cursor from page to page until the server returns none, and hands back the issues only
 * if the pages fit together. Each page must have the first one's fingerprint, and the number of
 * collected issues must equal the first page's total. A mismatch rejects the promise, so the
 * caller gets no partial list.
 */
import { api } from '../../api/client.ts'
import type { Issue } from '../../types/issue.ts'
import type { IssueTableQuery, IssueTableRowsPage } from '../../types/issue-table.ts'

const ROWS_PER_PAGE = 100

/**
 * Thrown if the loaded pages don't add up to a complete table. A file with missing or duplicate rows would be worse
 * than an error.
 */
export class IssueTableExportIntegrityError extends Error {
  override name = 'IssueTableExportIntegrityError'
}

/** Loads all issues of a query, in order. */
export async function exportTableIssues(query: IssueTableQuery): Promise<Issue[]> {
  const issues = new Map<string, Issue>()
  const cursors = new Set<string>()
  const here = api.here()
  let first: IssueTableRowsPage | undefined
  let cursor: string | null = null
  do {
    const page: IssueTableRowsPage = await here.listIssueTableRows({
      query,
      group: { kind: 'none' },
      group_key: null,
      hierarchy: { enabled: false },
      parent_id: null,
      page: { limit: ROWS_PER_PAGE, cursor },
    })
    first ??= page
    check(page.query_fingerprint, 'a page without a fingerprint')
    check(page.query_fingerprint === first.query_fingerprint, 'a page of another query')
    check(page.group_key === null && page.parent_id === null, 'a page of another branch')
    for (const { issue } of page.rows) {
      check(!issues.has(issue.id), `${issue.identifier} twice`)
      issues.set(issue.id, issue)
    }
    cursor = page.next_cursor || null
    if (cursor) {
      // Pages without rows pass the duplicate check above, so a repeated cursor could otherwise
      // keep the loop running forever.
      check(!cursors.has(cursor), 'a cursor twice')
      cursors.add(cursor)
    }
  } while (cursor)
  // With a total of 250, pages of 100, 100 and 50 issues pass, while 249 collected issues throw.
  // An empty table passes as 0 of 0.
  check(issues.size === first.total, `${issues.size} of ${first.total} issues`)
  return [...issues.values()]
}

function check(holds: unknown, found: string): void {
  if (!holds) throw new IssueTableExportIntegrityError(`The export met ${found}`)
}

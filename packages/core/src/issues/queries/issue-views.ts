import { queryOptions, skipToken } from '@tanstack/react-query'
import { api } from '../../api/client.ts'
import type { IssueViewScope } from '../../paths/active-issue-view.ts'
import { issueViewKeys, issueViewPrefKeys, type IssueViewPrefScope } from '../side-keys.ts'

/** Every saved view that the user can open. */
export const issueViewEverywhereOptions = (ws: string) =>
  queryOptions({
    queryKey: issueViewKeys.everywhere(ws),
    queryFn: async () => {
      try {
        return await api.listIssueViews({ scope_type: 'all' })
      } catch {
        // An older server only knows one scope at a time.
        const scopes = ['workspace', 'my'].map((scope_type) => api.listIssueViews({ scope_type }))
        return (await Promise.all(scopes)).flat()
      }
    },
    enabled: ws !== '',
  })

/** The saved views of one page of issues. Without a page nothing is requested. */
export const issueViewListOptions = (ws: string, scope: IssueViewScope | null) =>
  queryOptions({
    queryKey: issueViewKeys.list(ws, scope ?? { scope_type: '' }),
    queryFn: scope ? () => api.listIssueViews(scope) : skipToken,
    enabled: ws !== '' && scope !== null,
  })

/** How the user has set up the views of one place. */
export const issueViewPreferenceOptions = (ws: string, scope: IssueViewPrefScope) =>
  queryOptions({
    queryKey: issueViewPrefKeys.scope(ws, scope),
    queryFn: () => api.getIssueViewPreference(scope),
    enabled: ws !== '',
  })

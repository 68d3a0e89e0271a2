import { queryOptions, skipToken } from '@tanstack/react-query'
import { api } from '../../api/client.ts'
import { withoutEvents } from '../../cache/without-events.ts'
import type { IssueViewScope } from '../../paths/active-issue-view.ts'
import { issueViewKeys, issueViewPrefKeys, type IssueViewPrefScope } from '../side-keys.ts'

/** All saved views that the user can open. */
export const issueViewEverywhereOptions = (ws: string) =>
  queryOptions({
    queryKey: issueViewKeys.everywhere(ws),
    queryFn: async () => {
      const here = api.here()
      try {
        return await here.listIssueViews({ scope_type: 'all' })
      } catch {
        // Older servers return only one scope per request.
        return (await Promise.all(['workspace', 'my'].map((scope_type) => here.listIssueViews({ scope_type })))).flat()
      }
    },
    enabled: ws !== '',
  })

/** The saved views of one page of issues. Sends no request without a scope. */
export const issueViewListOptions = (ws: string, scope: IssueViewScope | null) =>
  queryOptions({
    queryKey: issueViewKeys.list(ws, scope ?? { scope_type: '' }),
    queryFn: scope ? () => api.listIssueViews(scope) : skipToken,
    enabled: ws !== '' && scope !== null,
  })

/** The user's settings for the view bar of one page. */
export const issueViewPreferenceOptions = (ws: string, scope: IssueViewPrefScope) =>
  queryOptions({
    queryKey: issueViewPrefKeys.scope(ws, scope),
    queryFn: () => api.getIssueViewPreference(scope),
    enabled: ws !== '',
    ...withoutEvents,
  })

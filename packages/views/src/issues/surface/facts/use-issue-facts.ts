import type { PullRequest } from '@quorvel/core/api/endpoints/source-control.ts'
import { createContext, use } from 'react'
import { useStore, type StoreApi } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import type { ActivityByIssue } from '../../../runs/issue-activity.ts'
import type { IssueFacts, PageFacts } from './page-facts.ts'

/** The store with the data for all cards of a page. Each card selects its own part. */
export interface FactsOfAll {
  page: PageFacts
  activity: ActivityByIssue
  pullRequests: Readonly<Record<string, readonly PullRequest[]>>
  peekedId: string | null
  cursorId: string | null
}

export const IssueFactsContext = createContext<StoreApi<FactsOfAll> | null>(null)

function useFactsStore(): StoreApi<FactsOfAll> {
  const store = use(IssueFactsContext)
  if (!store) throw new Error('Cards, rows and cells of issues need an IssueFactsProvider around them')
  return store
}

const none: readonly PullRequest[] = []

/** Returns the data for one issue. Cards, rows and cells need no other subscription. */
export const useIssueFacts = (issueId: string): IssueFacts =>
  useStore(
    useFactsStore(),
    useShallow(({ page, activity, pullRequests, peekedId, cursorId }) => ({
      page,
      activity: activity.get(issueId),
      pullRequests: pullRequests[issueId] ?? none,
      isPeeked: peekedId === issueId,
      isCursor: cursorId === issueId,
    })),
  )

/** Returns the shared data of the page, for components that don't belong to a single issue, such as a table header. */
export const usePageFacts = (): PageFacts => useStore(useFactsStore(), ({ page }) => page)

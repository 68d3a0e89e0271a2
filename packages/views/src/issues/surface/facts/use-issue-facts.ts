import type { PullRequest } from '@quorvel/core/api/endpoints/source-control.ts'
import { createContext, use } from 'react'
import { useStore, type StoreApi } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import type { ActivityByIssue } from '../../../runs/issue-activity.ts'
import type { IssueFacts, PageFacts } from './page-facts.ts'

/** Everything that the cards of a page read, in one place: a card follows what concerns itself. */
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

/** The one subscription of a card, a row or a cell. */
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

/** For what shows no single issue, such as the head of a table. */
export const usePageFacts = (): PageFacts => useStore(useFactsStore(), ({ page }) => page)

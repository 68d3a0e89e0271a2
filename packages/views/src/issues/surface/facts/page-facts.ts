import type { ActorNames } from '@quorvel/core/actors/actor-names.ts'
import type { IssueUpdate } from '@quorvel/core/api/endpoints/issues.ts'
import type { Property } from '@quorvel/core/api/endpoints/catalog.ts'
import type { PullRequest } from '@quorvel/core/api/endpoints/source-control.ts'
import type { IssueStatusCatalog } from '@quorvel/core/issue-statuses/status-catalog.ts'
import type { CardProperty } from '@quorvel/core/issues/stores/view-state.ts'
import type { UseTResult } from '@quorvel/core/lib/use-t.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import type { MouseEvent } from 'react'
import type { AppLinkProps } from '../../../navigation/app-link.tsx'
import type { WakeupText } from '../../../issue-wakeups/wakeup-text.ts'
import type { IssueActivity } from '../../../runs/issue-activity.ts'

/** What a press on a card or a row leads to. It stays the same as long as the page does. */
export interface PageActions {
  /** For the link to an issue's page, whose click may open the side peek instead. */
  linkOf: (
    issue: Pick<Issue, 'id' | 'identifier'>,
  ) => Pick<AppLinkProps, 'href' | 'newTabTitle' | 'onMouseDown' | 'onClick'>
  /** Null on a page without a side peek. */
  togglePeek: ((issueId: string) => void) | null
  openMenu: (issue: Issue, event: MouseEvent) => void
  /** Asks first when the change would start an agent. Null where nothing can be changed. */
  change: ((issue: Issue, patch: IssueUpdate) => void) | null
}

/** What is the same for all issues of a page: when it changes, all of them are drawn again. */
export interface PageFacts {
  /** What the person wants to see, less what the columns or lanes around the cards say already. */
  shows: Readonly<Record<CardProperty, boolean>>
  /** The custom properties whose values are shown, in this order. */
  properties: readonly Property[]
  statuses: IssueStatusCatalog
  getActorName: ActorNames['getActorName']
  /** YYYY-MM-DD. */
  today: string
  locale: string
  /** Of the namespace "issues". */
  t: UseTResult['t']
  timeAgo: (date: string) => string
  wakeupText: WakeupText
  actions: PageActions
}

/** What one card, row or cell needs to know beside its issue. */
export interface IssueFacts {
  page: PageFacts
  /** Nothing while no agent works on it or is about to. */
  activity: IssueActivity | undefined
  /** Newest first. Empty while the page doesn't show them. */
  pullRequests: readonly PullRequest[]
  isPeeked: boolean
  /** The keyboard cursor is shown on it. */
  isCursor: boolean
}

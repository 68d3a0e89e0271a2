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

/** The actions of cards and rows. The object is stable while the page is mounted. */
export interface IssuePageActions {
  /** Returns props for a link to the issue's page. A plain click may open the side peek instead. */
  linkOf: (
    issue: Pick<Issue, 'id' | 'identifier'>,
  ) => Pick<AppLinkProps, 'href' | 'newTabTitle' | 'onMouseDown' | 'onClick'>
  /** Opens or closes the side peek for an issue. Null on pages without a side peek. */
  togglePeek: ((issueId: string) => void) | null
  /** Selects or deselects an issue. With `isRange`, selects all issues since the last one instead. */
  handleIssueSelection: (issueId: string, isRange: boolean) => void
  openMenu: (issue: Issue, event: MouseEvent) => void
  /**
   * Changes an issue. Asks for confirmation if that would start an agent. Null if the user can't change the issues, for
   * example as a guest. Pickers and dragging are then disabled.
   */
  change: ((issue: Issue, patch: IssueUpdate) => void) | null
}

/** The data that all issues of a page share. A change rerenders all cards and rows. */
export interface PageFacts {
  /** The fields to show on cards. Leaves out the field that the columns or lanes are grouped by. */
  shows: Readonly<Record<CardProperty, boolean>>
  /** The custom properties to show on cards, in this order. */
  properties: readonly Property[]
  statuses: IssueStatusCatalog
  getActorName: ActorNames['getActorName']
  /** The current date as YYYY-MM-DD. */
  today: string
  locale: string
  /** Looks up texts of the namespace "issues". */
  t: UseTResult['t']
  timeAgo: (date: string) => string
  wakeupText: WakeupText
  actions: IssuePageActions
}

/** The data that a card, row or cell needs in addition to its issue. */
export interface IssueFacts {
  page: PageFacts
  /** Undefined if no agent is working on the issue or about to start. */
  activity: IssueActivity | undefined
  /** The issue's pull requests, newest first. Empty if the page doesn't show them. */
  pullRequests: readonly PullRequest[]
  isPeeked: boolean
  /** Whether the keyboard cursor is on this issue and visible. */
  isCursor: boolean
}

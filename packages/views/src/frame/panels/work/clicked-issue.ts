import type { MouseEvent } from 'react'
import { resolveClickIntent } from '../../../navigation/click-intent.ts'

/** The list of the Pinned section. */
export const PINS_LIST = 'pins'
/** Under which the open project's row is kept in its place. */
export const PROJECTS_LIST = 'projects'
export const INBOX_LIST = 'inbox'

/** What was clicked in the panel last. */
export interface ClickedIssue {
  /** The issue's id, or the segment of its address. */
  segment: string
  /** The list that it was clicked in. */
  list: string | null
}

const issueSegment = /^\/[^/]+\/issues\/([^/]+)/

function listOf(link: Element): string | null {
  if (link.closest('[data-pinned-section]')) return PINS_LIST
  if (link.closest('[data-inbox-card]')) return INBOX_LIST
  return link.closest('[data-sidebar-list]')?.getAttribute('data-sidebar-list') ?? null
}

/**
 * The issue that a click in the panel opens in this tab, or null for another page. Undefined for a click that leaves the page as it is.
 */
export function clickedIssueOf(event: MouseEvent, hasTabs: boolean): ClickedIssue | null | undefined {
  if (event.type === 'auxclick' && event.button !== 1) return undefined
  const link = event.target instanceof Element ? event.target.closest<HTMLAnchorElement>('a[href]') : null
  if (!link || resolveClickIntent(event) !== 'push' || (event.shiftKey && !hasTabs)) return undefined
  const [, named] = issueSegment.exec(new URL(link.href, location.href).pathname) ?? []
  const segment = link.getAttribute('data-issue-id') ?? (named && decodeURIComponent(named))
  const list = listOf(link)
  return segment && list !== INBOX_LIST ? { segment, list } : null
}

import { decodeRouteParam } from '@quorvel/core/paths/tab-url.ts'
import type { MouseEvent } from 'react'
import { INBOX_LIST } from '../../../inbox/section/row-styles.ts'
import { resolveClickIntent } from '../../../navigation/click-intent.ts'

/** The name of the list in the Pinned section. */
export const PINS_LIST = 'pins'
/** The name under which `useSidebarKeptStore` remembers the open project's position. */
export const PROJECTS_LIST = 'projects'

/** The issue that was last clicked in the panel. */
export interface ClickedIssue {
  /** The issue's id, or its identifier from the URL. */
  segment: string
  /** The name of the list in which the issue was clicked. */
  list: string | null
}

const issueSegment = /^\/[^/]+\/issues\/([^/]+)/

function listOf(link: Element): string | null {
  if (link.closest('[data-pinned-section]')) return PINS_LIST
  if (link.closest('[data-inbox-card]')) return INBOX_LIST
  return link.closest('[data-sidebar-list]')?.getAttribute('data-sidebar-list') ?? null
}

/**
 * Returns the issue that a click in the panel opens in this tab. Returns null if the click opens another page, and
 * undefined if it doesn't change the page.
 */
export function clickedIssueOf(event: MouseEvent, hasTabs: boolean): ClickedIssue | null | undefined {
  if (event.type === 'auxclick' && event.button !== 1) return undefined
  const link = event.target instanceof Element ? event.target.closest<HTMLAnchorElement>('a[href]') : null
  if (!link || resolveClickIntent(event) !== 'push' || (event.shiftKey && !hasTabs)) return undefined
  const [, named] = issueSegment.exec(new URL(link.href, location.href).pathname) ?? []
  const segment = link.getAttribute('data-issue-id') ?? (named && decodeRouteParam(named))
  const list = listOf(link)
  return segment && list !== INBOX_LIST ? { segment, list } : null
}

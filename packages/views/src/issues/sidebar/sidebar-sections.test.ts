/*
 * Checks how a saved section order is merged with the built-in one.
 */
import { expect, it } from 'vitest'
import { ISSUE_SIDEBAR_SECTIONS, resolveIssueSidebarOrder } from './sidebar-sections.ts'

it('keeps the order that somebody arranged, and puts newer sections where they belong', () => {
  expect(resolveIssueSidebarOrder(null)).toEqual(ISSUE_SIDEBAR_SECTIONS)
  // The unknown name and the repeated one are dropped. Sections missing from the saved list follow
  // their default predecessor, so pull_requests comes right after relations instead of at the end.
  const order = resolveIssueSidebarOrder(['metadata', 'gone', 'relations', 'properties', 'relations'])
  expect(order.slice(0, 4)).toEqual(['metadata', 'relations', 'pull_requests', 'environments'])
  expect(order.toSorted()).toEqual([...ISSUE_SIDEBAR_SECTIONS].toSorted())
})

/*
 * Checks how the order of the sidebar's views is migrated, rearranged, built by default and
 * resolved into rows. The orders are plain lists of ids, so only the last test needs views.
 */
import { expect, it } from 'vitest'
import type { IssueView } from '../api/endpoints/views.ts'
import {
  defaultSidebarViewOrder,
  migrateSidebarViewOrder,
  reorderSidebarViewOrder,
  resolveSidebarViewItems,
} from './starred-views.ts'

// A lone `my_agents` after `my_work` just disappears, without adding `working` and `subscribed`.
// Without an old id the order is returned as it is, so `v v` keeps its duplicate.
it.each([
  ['my_issues unread v', 'my_work working subscribed v'],
  ['my_issues my_agents', 'my_work working subscribed'],
  ['working my_issues', 'working my_work subscribed'],
  ['my_work my_agents', 'my_work'],
  ['v v', 'v v'],
])('reads the order %s of an earlier version as %s', (stored, today) => {
  const ids = (order: string) => order.split(' ').map((key) => (key === 'v' ? 'view:v' : `builtin:${key}`))
  expect(migrateSidebarViewOrder(ids(stored))).toEqual(ids(today))
})

// Visible ids fill the visible slots in turn: `a x b c` with `c a b` keeps `x` second. Ids left
// over, such as `n`, go to the end.
it.each([
  { when: 'one has no row', order: ['a', 'x', 'b', 'c'], visible: ['c', 'a', 'b'], next: ['c', 'x', 'a', 'b'] },
  { when: 'one is new', order: ['a', 'a', 'b'], visible: ['b', 'a', 'n'], next: ['b', 'a', 'n'] },
])('moves the visible views when $when', ({ order, visible, next }) => {
  expect(reorderSidebarViewOrder(order, visible)).toEqual(next)
})

it('starts with the built-in views, the person’s own and their old pins, each once', () => {
  const views = [
    { id: 'own', owner_id: 'me' },
    { id: 'shared', owner_id: 'other' },
    { id: 'unpinned', owner_id: 'other' },
  ] as IssueView[]
  const order = defaultSidebarViewOrder(views, 'me', ['shared', 'own', 'gone'])
  // Pins keep the id of a deleted view, `gone`; only resolving drops it.
  expect(order.slice(4)).toEqual(['view:own', 'view:shared', 'view:gone'])
  const items = resolveSidebarViewItems([...order, 'view:own'], views)
  expect(items.map(({ id }) => id)).toEqual([...order.slice(0, 4), 'view:own', 'view:shared'])
})

/*
 * Feeds the badge good and bad reports from two windows, checks the total after each change, and
 * checks the text for totals around 99.
 */
import { expect, it } from 'vitest'
import { badgeText, UnreadBadge } from './unread-badge.ts'

it('adds up what the windows report, and forgets a closed one', () => {
  const shown: number[] = []
  const badge = new UnreadBadge((total) => shown.push(total))
  const [first, second] = [{}, {}]
  badge.set(first, 2.7)
  badge.set(second, 120)
  badge.set(second, 'many')
  badge.set(second, -4)
  badge.forget(first)
  // The window is already gone, so this call adds no sixth total.
  badge.forget(first)
  expect(shown).toEqual([2, 122, 2, 2, 0])
  expect([0, 3, 99, 100].map(badgeText)).toEqual(['', '3', '99', '99+'])
})

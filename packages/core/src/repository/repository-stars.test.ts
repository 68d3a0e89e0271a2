/*
 * Checks star counts around each unit's threshold; 999,999 shows that the unit is chosen before
 * rounding.
 */
import { expect, it } from 'vitest'
import { formatStarCount } from './repository-stars.ts'

it.each([
  [999, '999'],
  [1000, '1k'],
  [37_600, '37.6k'],
  [999_999, '1000k'],
  [1_200_000, '1.2m'],
])('writes %i stars as %s', (count, text) => {
  expect(formatStarCount(count)).toBe(text)
})

import { expect, it } from 'vitest'
import { historyIndicesForMenu } from './history-indices.ts'

it('lists where a tab can go, nearest first, and no more than fits', () => {
  expect(historyIndicesForMenu('back', 2, 3)).toEqual([1, 0])
  expect(historyIndicesForMenu('forward', 0, 3)).toEqual([1, 2])
  expect(historyIndicesForMenu('forward', 2, 3)).toEqual([])
  expect(historyIndicesForMenu('back', 0, 0)).toEqual([])
  expect(historyIndicesForMenu('back', 40, 50)).toHaveLength(12)
})

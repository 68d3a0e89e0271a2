import { expect, it } from 'vitest'
import { moveSpace, RAIL_SPACES, resolveRailOrder } from './rail-order.ts'

it.each([
  { saved: null, order: RAIL_SPACES },
  { saved: 'work', order: RAIL_SPACES },
  { saved: [], order: RAIL_SPACES },
  { saved: ['autopilots', 'work'], order: ['autopilots', 'work', 'team', 'chat', 'docs'] },
  { saved: ['chat', 'gone', 7, 'chat', 'team'], order: ['work', 'chat', 'docs', 'autopilots', 'team'] },
])('resolves $saved', ({ saved, order }) => {
  expect(resolveRailOrder(saved)).toEqual(order)
})

it('moves a space into the place of another, past one that is hidden', () => {
  expect(moveSpace(RAIL_SPACES, 'autopilots', 'team')).toEqual(['work', 'autopilots', 'team', 'chat', 'docs'])
  expect(moveSpace(RAIL_SPACES, 'work', 'autopilots')).toEqual(['team', 'chat', 'docs', 'autopilots', 'work'])
})

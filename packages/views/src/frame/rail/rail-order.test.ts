/*
 * Checks that any stored value resolves to a complete order of the rail's spaces.
 */
import { expect, it } from 'vitest'
import { RAIL_SPACES, resolveRailOrder } from './rail-order.ts'

// Unknown and repeated entries are dropped, and a missing space goes right after its default
// predecessor. In the last case docs follows chat, autopilots follows docs, and work comes first
// because it has no predecessor.
it.each([
  { saved: null, order: RAIL_SPACES },
  { saved: 'work', order: RAIL_SPACES },
  { saved: [], order: RAIL_SPACES },
  { saved: ['autopilots', 'work'], order: ['autopilots', 'work', 'team', 'chat', 'docs'] },
  { saved: ['chat', 'gone', 7, 'chat', 'team'], order: ['work', 'chat', 'docs', 'autopilots', 'team'] },
])('resolves $saved', ({ saved, order }) => {
  expect(resolveRailOrder(saved)).toEqual(order)
})

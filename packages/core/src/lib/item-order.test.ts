import { expect, it } from 'vitest'
import { movedTo } from './item-order.ts'

const spaces = ['work', 'team', 'chat', 'docs', 'autopilots']

it('moves an item up or down to the position of another', () => {
  expect(movedTo(spaces, 'autopilots', 'team')).toEqual(['work', 'autopilots', 'team', 'chat', 'docs'])
  expect(movedTo(spaces, 'work', 'autopilots')).toEqual(['team', 'chat', 'docs', 'autopilots', 'work'])
})

it('moves nothing onto itself, and nothing that the list lacks', () => {
  const columns = [{ key: 'a' }, { key: 'b' }]
  const move = (id: string, over: string) => movedTo(columns, id, over, ({ key }) => key)
  expect(move('b', 'a')).toEqual([{ key: 'b' }, { key: 'a' }])
  expect(move('a', 'a')).toBeUndefined()
  expect(move('gone', 'a')).toBeUndefined()
  expect(move('a', 'gone')).toBeUndefined()
})

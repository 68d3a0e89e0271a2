import { QueryClient, type QueryKey } from '@tanstack/react-query'
import { expect, it } from 'vitest'
import { entriesUnder } from './entries-under.ts'

const keys: QueryKey[] = [
  ['issues', 'w1', 'list', {}],
  ['issues', 'w1', 'list', { sort_by: 'title' }],
  ['issues', 'w1', 'detail', 'a'],
  ['issues', 'w2', 'detail', 'a'],
  ['issues', 'w1'],
  ['issues', 'tasks', 'a', 'subtree'],
  ['issues', 'tasks', 'a', 'subtree', 'history'],
  ['files', 3, 'w1'],
  ['files', { path: '/', depth: 1 }, 'w1'],
]
const prefixes: QueryKey[] = [
  ...keys.flatMap((key) => key.map((_, end) => key.slice(0, end + 1))),
  [],
  ['files', { depth: 1 }],
  ['nothing'],
]

it('finds what the query cache’s own search finds, also as entries come and go', () => {
  const client = new QueryClient()
  const addSome = (from: number, to: number) => {
    for (const key of keys.slice(from, to)) client.setQueryData(key, 1)
  }
  const expectAll = () => {
    for (const queryKey of prefixes)
      expect(new Set(entriesUnder(client, queryKey)), JSON.stringify(queryKey)).toEqual(
        new Set(client.getQueryCache().findAll({ queryKey })),
      )
  }
  addSome(0, 5)
  expectAll()
  addSome(5, keys.length)
  expectAll()
  client.removeQueries({ queryKey: ['issues', 'w1', 'list'] })
  expectAll()
  client.clear()
})

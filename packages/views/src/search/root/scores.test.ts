import { loadPinyin } from '@quorvel/core/lib/pinyin.ts'
import type { Member } from '@quorvel/core/types/workspace.ts'
import { beforeAll, expect, it } from 'vitest'
import type { RootObjects } from './root-model.ts'
import { pickBestMatch } from './root-model.ts'
import { memberScore, rank, scoreRow, scoreText } from './scores.ts'
import { mergeDocHits } from './server-search.ts'

beforeAll(loadPinyin)

it.each([
  ['', 'syn', 0],
  ['Sync', '', 0],
  ['SYN', 'syn', 100],
  ['Sync crew', 'syn', 80],
  ['The sync-crew', 'cre', 60],
  ['Async', 'syn', 40],
  ['张伟', 'zhangwei', 30],
  ['张伟', 'zw', 30],
  ['张伟', 'zhw', 30],
  ['Zed W', 'zw', 0],
])('scores "%s" for "%s" with %i', (text, query, score) => expect(scoreText(text, query)).toBe(score))

it('finds members by name, address, role and as everybody', () => {
  const member = { name: 'Ana', email: 'duarte@team.example', role: 'admin' } as Member
  const scores = ['ana', 'duar', 'adm', 'ad', 'every', 'xyz'].map((query) => memberScore(member, query))
  expect(scores).toEqual([100, 40, 25, 0, 20, 0])
})

it('prefers what is written to what is only a keyword, and keeps the order of equals', () => {
  expect(scoreRow('Theme', [], 'theme')).toBeGreaterThan(scoreRow('Looks', ['theme'], 'theme'))
  expect(scoreRow('Looks', ['theme'], 'dark')).toBe(0)
  const hits = rank(['b sync', 'a sync', 'sync', 'none'], (text) => scoreText(text, 'sync'), 2)
  expect(hits.map(({ item }) => item)).toEqual(['sync', 'b sync'])
})

it.each([
  { agent: 100, squad: 100, issues: 80, best: 'agent' },
  { agent: 80, squad: 100, issues: 100, best: 'squad' },
  { agent: 80, squad: 0, issues: 100, best: undefined },
  { agent: 60, squad: 0, issues: 0, best: undefined },
])('takes $best as the best match', ({ agent, squad, issues, best }) => {
  const hits = (score: number) => (score > 0 ? [{ item: {}, score }] : [])
  const objects = { agents: hits(agent), squads: hits(squad), members: [] } as unknown as RootObjects
  expect(pickBestMatch(objects, [], '', issues)?.type).toBe(best)
})

it('lists a document once, and lends it no excerpt of an older answer', () => {
  const doc = (id: string, title: string) =>
    ({ id, title, folderId: 'f' }) as Parameters<typeof mergeDocHits>[1][number]
  const local = [{ item: { doc: doc('a', 'Sync'), folder: 'Old' }, score: 100 }]
  const server = [
    { ...doc('a', 'Sync'), matchedSnippet: 'a sync' },
    { ...doc('b', ''), matchedSnippet: 'b sync' },
  ]
  const folders = new Map([['f', 'Notes']])
  const shown = (stale: boolean) =>
    mergeDocHits(local, server, folders, 'sync', stale).map((hit) => [
      hit.item.folder,
      hit.snippet,
      hit.stale,
      hit.score,
    ])
  expect(shown(false)).toEqual([
    ['Old', 'a sync', undefined, 100],
    ['Notes', 'b sync', false, 20],
  ])
  expect(shown(true)).toEqual([
    ['Old', undefined, undefined, 100],
    ['Notes', 'b sync', true, 20],
  ])
})

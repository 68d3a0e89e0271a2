import { beforeAll, expect, it } from 'vitest'
import { loadPinyin, matchesLatinLetters } from './pinyin.ts'

beforeAll(loadPinyin)

it.each([
  [
    '任务看板',
    ['renwu', 'renwukanban', 'RWKB', 'rwk', 'renwkanb', 'ren wu', 'kanban', 'kb', ''],
    ['wr', 'renkan', 'x'],
  ],
  ['重庆', ['chongqing', 'cq'], ['zhongqing']],
  ['绿色 4.2', ['lvse', 'ls'], ['4']],
  ['Orsa', [''], ['o', 'orsa']],
  ['José Núñez', ['jose', 'Nunez'], ['nunes']],
])('reads %s', (name, found, missed) => {
  expect(found.filter((query) => !matchesLatinLetters(name, query))).toEqual([])
  expect(missed.filter((query) => matchesLatinLetters(name, query))).toEqual([])
})

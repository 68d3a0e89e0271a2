import { beforeAll, expect, it } from 'vitest'
import { loadPinyin, matchesName, matchesPinyin } from './pinyin.ts'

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
])('reads %s', (name, found, missed) => {
  expect(found.filter((query) => !matchesPinyin(name, query))).toEqual([])
  expect(missed.filter((query) => matchesPinyin(name, query))).toEqual([])
})

it.each([
  ['José Núñez', ['José', 'núñ'], ['nunes']],
  ['任务看板', ['rwkb', '看板'], ['wr']],
])('finds %s', (name, found, missed) => {
  expect(found.filter((query) => !matchesName(name, query))).toEqual([])
  expect(missed.filter((query) => matchesName(name, query))).toEqual([])
})

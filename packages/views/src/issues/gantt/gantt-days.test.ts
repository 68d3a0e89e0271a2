import { describe, expect, it } from 'vitest'
import { barOf, computeRange, daysBetween, monthBlocks, parseDay } from './gantt-days.ts'

const day = (text: string) => parseDay(text)!
const today = day('2026-06-15')
const dates = (start_date: string | null, due_date: string | null) => ({ start_date, due_date })

it.each([
  ['only around today', 'week', [], -70, 71],
  ['as far as a late due date', 'week', [dates(null, '2027-07-20')], -70, 411],
  ['from an early due date to a late start', 'day', [dates('2026-08-15', '2026-04-15')], -65, 66],
] as const)('reaches %s', (_how, zoom, issues, from, to) => {
  const { start, end } = computeRange(issues, today, zoom)
  expect([daysBetween(today, start), daysBetween(today, end)]).toEqual([from, to])
})

it.each([null, '', '2026-02-30', '2026-13-01', 'tomorrow'])('takes %s for no day', (text) =>
  expect(parseDay(text)).toBeUndefined(),
)

describe('a bar', () => {
  const range = { start: day('2026-06-01'), end: day('2026-07-01') }
  it.each([
    ['has both days in it', '2026-06-03', '2026-06-05', { from: 2, to: 5, isMarker: false, isInverted: false }],
    [
      'is turned round when it ends before it starts',
      '2026-06-05',
      '2026-06-03',
      { from: 2, to: 5, isMarker: false, isInverted: true },
    ],
    ['is a mark while one day is missing', null, '2026-06-30', { from: 29, to: 30, isMarker: true, isInverted: false }],
    ['ends with the chart', '2026-05-20', '2026-08-01', { from: 0, to: 30, isMarker: false, isInverted: false }],
    ['needs a day', null, null, null],
    ['needs a day in the chart', '2026-05-01', '2026-05-02', null],
  ])('%s', (_what, start, due, bar) => expect(barOf(dates(start, due), range)).toEqual(bar))
})

it('gives only those months that are drawn, cut where the chart begins and ends', () => {
  const range = { start: day('2026-01-20'), end: day('9999-12-31') }
  const blocks = (from: number, to: number) => monthBlocks(range, from, to).map((block) => [block.from, block.to])
  expect(blocks(0, 20)).toEqual([
    [0, 12],
    [12, 40],
  ])
  expect(blocks(45, 46)).toEqual([[40, 71]])
})

import { expect, it } from 'vitest'
import { sparklineColumns } from './sparkline-columns.ts'

const day = (total = 0, failed = 0, completed = 0) => ({
  total,
  failed,
  completed,
  cancelled: total - failed - completed,
})

it('centres the columns of a month, and draws nothing for days without runs', () => {
  const days = Array.from({ length: 30 }, () => day())
  days[0] = day(10, 0, 10)
  days[1] = day(3, 1, 2)
  expect(sparklineColumns(days, 250, 36)).toEqual([
    { index: 0, x: 5, width: 7, failed: 0, other: 0, completed: 35, top: 0 },
    { index: 1, x: 13, width: 7, failed: 4, other: 0, completed: 7, top: 24 },
  ])
})

it('keeps a failure visible on a busy day, and a quiet day visible beside it', () => {
  const [busy, quiet] = sparklineColumns([day(100, 1, 99), day(1)], 40, 36)
  expect(busy).toMatchObject({ failed: 1, completed: 34, other: 0 })
  expect(quiet).toMatchObject({ failed: 0, completed: 0, other: 1 })
})

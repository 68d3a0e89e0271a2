/*
 * Measures two controls that have to cope with long lists of choices: the filter by assignee and
 * the toolbar for selected issues.
 */
import '@quorvel/ui/styles.css'
import { measureBatchToolbar } from '@quorvel/views/issues/batch/batch.bench.tsx'
import { measureAssigneeFilter } from '@quorvel/views/issues/filters/filters.bench.tsx'
import { it } from 'vitest'
import { figure, median } from './figure.ts'

it('filters by one of 5,000 people', async () => {
  // The short list runs first and so bears the cost of the first opening. Its time is printed
  // without a goal, for comparison with the long list.
  const few = await measureAssigneeFilter(20)
  const { opens, keys } = await measureAssigneeFilter(5000)
  figure('20 people to filter by: opened for the first time', few.opens, 'ms')
  figure('5,000 people to filter by: opened', opens, 'ms', 150)
  figure('5,000 people to filter by: key to matches', median(keys), 'ms', 100)
})

it('selects 2,000 issues with 500 labels', async () => {
  const { bar, picker } = await measureBatchToolbar(2000, 500)
  figure('2,000 selected issues: toolbar', bar, 'ms', 200)
  figure('2,000 selected issues: 500 labels', picker, 'ms', 200)
})

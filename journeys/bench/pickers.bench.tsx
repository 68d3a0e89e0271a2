/*
 * Measures the pickers alone, first with 20 entries and then with 5,000, and reports how much the
 * larger number adds.
 */
import '@quorvel/ui/styles.css'
import { measurePickers } from '@quorvel/views/issues/pickers/pickers.bench.tsx'
import { it } from 'vitest'
import { figure, median } from './figure.ts'

it('chooses among thousands', { timeout: 60_000 }, async () => {
  const few = await measurePickers(20)
  for (const [what, { opens, keys, toEnd }] of Object.entries(await measurePickers(5000))) {
    // The name finds the same picker in the small run, so the difference leaves out what opening
    // costs at any size.
    const more = median(opens) - median(few[what as keyof typeof few].opens)
    figure(`5,000 ${what} to choose from: opened`, median(opens), 'ms', 50)
    figure(`5,000 ${what} to choose from: opened later than 20`, more, 'ms', 10)
    figure(`5,000 ${what} to choose from: key to matches`, median(keys), 'ms', 50)
    figure(`5,000 ${what} to choose from: up to the last one`, toEnd, 'ms', 50)
  }
})

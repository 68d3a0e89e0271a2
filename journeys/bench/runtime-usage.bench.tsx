/*
 * Measures changes of the period on the usage page, and reports the slowest one, so that a single
 * slow period isn't averaged away.
 */
import '@quorvel/ui/styles.css'
import { measurePeriods } from '@quorvel/views/runtimes/usage/usage.bench.tsx'
import { it } from 'vitest'
import { figure } from './figure.ts'

it('changes the period of a busy runtime', async () => {
  const slowest = Math.max(...(await measurePeriods()))
  figure('Usage of 40 models over 180 days: another period, with the daily table open', slowest, 'ms', 500)
})

/*
 * Measures what a steady stream of realtime events costs the thread, and accepts the figures only
 * if the records are current at the end.
 */
import { it } from 'vitest'
import { measureRealtimeLoad } from '@quorvel/core/realtime/load.bench.ts'
import { figure } from './figure.ts'

it('carries the events of a busy team', async () => {
  const { threadShare, readsPerSecond, isCurrent } = await measureRealtimeLoad()
  if (!isCurrent) throw new Error('The page shows old records after the events')
  figure('Thread taken by 200 events a second', threadShare * 100, '%', 30)
  figure('Reads that they lead to', readsPerSecond, '/s')
})

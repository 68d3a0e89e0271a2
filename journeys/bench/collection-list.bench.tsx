/*
 * Prints how a very long list scrolls, moves its cursor and selects a range. The arrow key arrives
 * as a finished median, while the slow frames still need those of the empty page subtracted.
 */
import '@quorvel/ui/styles.css'
import { measureCollectionList } from '@quorvel/views/layout/collection-list/collection-list.bench.tsx'
import { it } from 'vitest'
import { figure, slowFrameFigure } from './figure.ts'

it('scrolls long lists', async () => {
  const { slowFrames, slowFramesOfEmptyPage, arrowKey, selectRange } = await measureCollectionList()
  slowFrameFigure('Collection of 50,000 rows: frames over 20 ms', slowFrames, slowFramesOfEmptyPage)
  figure('Collection of 50,000 rows: arrow key', arrowKey.median, 'ms', 5)
  figure('Collection of 50,000 rows: 10,000 rows selected', selectRange, 'ms', 50)
})

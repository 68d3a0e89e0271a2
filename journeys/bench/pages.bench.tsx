import '@quorvel/ui/styles.css'
import { measureActors } from '@quorvel/views/actors/actors.bench.tsx'
import { measureDrag } from '@quorvel/views/issues/components/drag/drag.bench.tsx'
import { measureCollectionList } from '@quorvel/views/layout/collection-list/collection-list.bench.tsx'
import { it } from 'vitest'
import { figure } from './figure.ts'

it('scrolls long lists', async () => {
  const { slowFrames, slowFramesOfEmptyPage, arrowKey, selectRange } = await measureCollectionList()
  figure('Collection of 50,000 rows: frames over 20 ms', (slowFrames - slowFramesOfEmptyPage) * 100, '%', 5)
  figure('Collection of 50,000 rows: arrow key', arrowKey.median, 'ms', 5)
  figure('Collection of 50,000 rows: 10,000 rows selected', selectRange, 'ms', 50)
})

it('shows who is there and what they do', async () => {
  const { slowFrames, slowFramesOfEmptyPage, startShown, draw } = await measureActors()
  figure('1,000 agents that start and stop: frames over 20 ms', (slowFrames - slowFramesOfEmptyPage) * 100, '%', 5)
  figure('1,000 avatars with dot, link and card: drawn', draw, 'ms', 150)
  figure('1,000 avatars: a machine goes offline', startShown, 'ms', 50)
})

it('carries a card over a board', async () => {
  const { start, slowFrames, slowFramesOfEmptyPage } = await measureDrag()
  figure('5,000 cards in 200 columns: a card is lifted', start, 'ms', 50)
  figure(
    '5,000 cards in 200 columns: frames over 20 ms while carried',
    (slowFrames - slowFramesOfEmptyPage) * 100,
    '%',
    5,
  )
})

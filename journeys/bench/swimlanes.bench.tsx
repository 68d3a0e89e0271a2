/*
 * Measures issues in 200 swimlanes on their own: the time to show them, to take in somebody's
 * change, to lift a card, and the frames during movements.
 */
import '@quorvel/ui/styles.css'
import { measureSwimLanes } from '@quorvel/views/issues/swimlane/swimlane.bench.tsx'
import { it } from 'vitest'
import { figure, frameFigures } from './figure.ts'

it('shows 200 swimlanes', async () => {
  const { mount, change, lifted, emptyPage, frames } = await measureSwimLanes()
  const what = '50,000 issues in 200 lanes'
  figure(`${what}: shown`, mount, 'ms', 300)
  figure(`${what}: somebody changes one`, change, 'ms', 50)
  figure(`${what}: a card is lifted`, lifted, 'ms', 50)
  frameFigures(what, frames, emptyPage)
})

/*
 * Prints how fast a large Gantt chart appears and takes in a change, then two lines for each way
 * of moving it.
 */
import '@quorvel/ui/styles.css'
import { measureGantt } from '@quorvel/views/issues/gantt/gantt.bench.tsx'
import { it } from 'vitest'
import { figure, frameFigures } from './figure.ts'

it('shows issues in time', async () => {
  const { mount, change, emptyPage, frames } = await measureGantt()
  const what = 'Gantt of 50,000 issues'
  figure(`${what}: shown`, mount, 'ms', 300)
  figure(`${what}: somebody changes one`, change, 'ms', 50)
  frameFigures(what, frames, emptyPage)
})

import { framesOf } from '../../testing/frames.ts'
import { FRAMES, openBenchPage, scroll } from '../testing/bench-page.tsx'
import { makeFixtureWorkspace } from '../testing/fixture-workspace.ts'
import { createFixture } from '../testing/fixture.ts'
import { GanttView } from './gantt-view.tsx'
import { addDays } from './gantt-days.ts'

const dayFromToday = (days: number) => new Date(addDays(Date.now(), days)).toISOString().slice(0, 10)

/** Measures the chart with issues whose dates are within one year before and after today. Times are in ms. */
export async function measureGantt() {
  const emptyPage = await framesOf(FRAMES)
  const { issues } = makeFixtureWorkspace(50_000)
  for (const [index, issue] of issues.entries()) {
    const start = ((index * 37) % 730) - 365
    issue.start_date = dayFromToday(start)
    issue.due_date = dayFromToday(start + (index % 30))
  }
  const fixture = createFixture({ issues, view: { viewMode: 'gantt' } })
  const { mount, scroller, changeByOthers, close } = await openBenchPage(fixture, GanttView)
  const change = await changeByOthers()
  const sideways = await scroll(scroller, 'scrollLeft', scroller.scrollWidth - scroller.clientWidth)
  const downwards = await scroll(scroller, 'scrollTop', 20_000)
  const toTheEnd = await scroll(scroller, 'scrollTop', scroller.scrollHeight - scroller.clientHeight)
  await close()
  return { mount, change, emptyPage, frames: { downwards, 'to the end': toTheEnd, sideways } }
}

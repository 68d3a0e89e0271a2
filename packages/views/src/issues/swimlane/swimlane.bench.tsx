import { framesOf } from '../../testing/frames.ts'
import { carry, FRAMES, openBenchPage, scroll } from '../testing/bench-page.tsx'
import { createFixture } from '../testing/fixture.ts'
import { SwimLaneView } from './swimlane-view.tsx'

/** Measures a swimlane view with a lane for each of 200 projects. Times are in ms. */
export async function measureSwimLanes() {
  const emptyPage = await framesOf(FRAMES)
  const view = { viewMode: 'swimlane', swimlaneGrouping: 'project' } as const
  const fixture = createFixture({ count: 50_000, moreProjects: 194, view })
  const { mount, scroller, issues, changeByOthers, close } = await openBenchPage(fixture, SwimLaneView)
  const change = await changeByOthers()
  const { lifted, frames: carrying } = await carry(issues()[2]!)
  const downwards = await scroll(scroller, 'scrollTop', 10_000)
  const toTheEnd = await scroll(scroller, 'scrollTop', scroller.scrollHeight - scroller.clientHeight)
  const sideways = await scroll(scroller, 'scrollLeft', scroller.scrollWidth - scroller.clientWidth)
  await close()
  return { mount, change, lifted, emptyPage, frames: { carrying, downwards, 'to the end': toTheEnd, sideways } }
}

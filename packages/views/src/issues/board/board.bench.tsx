/*
 * Times a board of 50,000 issues in 200 columns. One measurement covers mounting, a change by
 * others, dragging and scrolling; the other covers the arrow keys. Each opens its own bench page
 * with new test data and closes it before it returns the figures.
 */
import { framesOf } from '../../testing/frames.ts'
import { walkedView } from '../surface/cursor/walked-view.test-support.tsx'
import { carry, FRAMES, holdKey, openBenchPage, scroll, stepsWith } from '../testing/bench-page.tsx'
import { createFixture } from '../testing/fixture.ts'
import { BoardView } from './board-view.tsx'

/**
 * Made up of 194 additional projects, the five that are always there, and the column for issues
 * without a project.
 */
const COLUMNS = 200

// The test data has five projects and some issues without one.
const byProject = (pullRequests = 0) =>
  createFixture({
    count: 50_000,
    pullRequests,
    moreProjects: COLUMNS - 6,
    view: { viewMode: 'board', grouping: 'project' },
  })

/** Measures a board that is grouped by project, with several pull requests per card. Times are in ms. */
export async function measureBoard(pullRequests = 0) {
  // Taken before the board is opened, as a baseline for the other frames.
  const emptyPage = await framesOf(FRAMES)
  const {
    mount,
    scroller: board,
    issues,
    changeByOthers,
    close,
  } = await openBenchPage(byProject(pullRequests), BoardView)
  const shown = board.querySelectorAll('[data-qv=board-column]').length
  // Stops here rather than return times for a smaller board, which couldn't be compared.
  if (shown !== COLUMNS) throw new Error(`The board has ${shown} columns`)
  if (pullRequests > 0 && !board.querySelector('[data-board-card] [role=link][title*="fen/"]'))
    throw new Error('The cards show no pull requests')
  const change = await changeByOthers()
  const { lifted, frames: carrying } = await carry(issues()[2]!)
  const sideways = await scroll(board, 'scrollLeft', 10_000)
  const toTheEnd = await scroll(board, 'scrollLeft', board.scrollWidth - board.clientWidth)
  const column = board.querySelector<HTMLElement>('[data-tab-scroll-root]')!
  const downwards = await scroll(column, 'scrollTop', column.scrollHeight)
  await close()
  return { mount, change, lifted, emptyPage, frames: { carrying, sideways, 'to the end': toTheEnd, downwards } }
}

/** Measures keyboard navigation on the same board. */
export async function measureBoardKeys() {
  const { close } = await openBenchPage(byProject(), walkedView(BoardView, false))
  // The steps to the right start from the card that the 30 steps down have reached.
  const steps = { down: await stepsWith('ArrowDown', 30), right: await stepsWith('ArrowRight', 30) }
  const held = await holdKey('ArrowDown', FRAMES / 2)
  await close()
  return { steps, held }
}

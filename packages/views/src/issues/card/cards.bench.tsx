import type { ReactNode } from 'react'
import { createRoot } from 'react-dom/client'
import { frame, slowFramesOf } from '../../testing/frames.ts'
import { createIssueCursorMark, IssueCursorContext } from '../peek/cursor-context.ts'
import type { SurfaceViewProps } from '../surface/views/surface-view-props.ts'
import { FixtureSurface } from '../testing/fixture-surface.tsx'
import { createFixture } from '../testing/fixture.ts'
import { DraggableBoardCard } from './draggable-board-card.tsx'

const COLUMNS = 40

export interface CardFigures {
  /** The time until all cards have a layout, in ms. */
  draw: number
  /** The time until the page shows the changed title of one issue, in ms. */
  change: number
  /** The time until the keyboard cursor is visible on the next card, in ms. */
  step: number
}

const cursor = createIssueCursorMark()
const Host = ({ children }: { children: ReactNode }) => (
  <IssueCursorContext value={cursor}>{children}</IssueCursorContext>
)

/** Renders all cards at once, unlike a real board, which only renders those near the visible part. */
function Wall({ issues, childProgressMap, projectMap }: SurfaceViewProps) {
  const each = Math.ceil(issues.length / COLUMNS)
  return (
    <div className="flex h-screen gap-3 overflow-auto">
      {Array.from({ length: COLUMNS }, (_, column) => (
        <div
          key={column}
          className="flex h-full w-72 flex-none flex-col gap-1.5 overflow-y-auto contain-strict [content-visibility:auto]"
        >
          {issues.slice(column * each, (column + 1) * each).map((issue) => (
            <DraggableBoardCard
              key={issue.id}
              issue={issue}
              childProgress={childProgressMap.get(issue.id)}
              project={projectMap.get(issue.project_id ?? '')}
            />
          ))}
        </div>
      ))}
    </div>
  )
}

/** Runs inside a page. */
export async function measureCards(count = 5000): Promise<CardFigures> {
  const fixture = createFixture({ count, view: { viewMode: 'board', grouping: 'status' } })
  const place = document.body.appendChild(document.createElement('div'))
  const root = createRoot(place)
  const until = async (act: () => void, isShown: () => boolean) => {
    const before = performance.now()
    act()
    while (!isShown()) await frame()
    place.getBoundingClientRect()
    return performance.now() - before
  }
  const card = (id: string) => place.querySelector<HTMLElement>(`[data-peek-target="${id}"]`)

  const draw = await until(
    () => root.render(<FixtureSurface fixture={fixture} view={Wall} host={Host} />),
    () => place.querySelectorAll('[data-board-card]').length === count,
  )
  await slowFramesOf(30)
  const change = await until(
    () => fixture.change('issue-7', { title: 'Another title' }),
    () => card('issue-7')!.textContent.includes('Another title'),
  )
  await slowFramesOf(30)
  const step = await until(
    () => cursor.setState({ issueId: 'issue-8' }),
    () => card('issue-8')!.hasAttribute('data-cursor'),
  )
  cursor.setState({ issueId: null })
  root.unmount()
  place.remove()
  return { draw, change, step }
}

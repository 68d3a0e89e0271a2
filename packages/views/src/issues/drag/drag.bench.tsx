import { useIsDragOver } from '@quorvel/ui/drag/drop-target.ts'
import { dragItem, dropZone } from '@quorvel/ui/drag/marks.ts'
import { middleOf, mouse, type Place } from '@quorvel/ui/drag/mouse.test-support.ts'
import { memo } from 'react'
import { createRoot } from 'react-dom/client'
import { frame, slowFramesOf } from '../../testing/frames.ts'
import { IssueDragArea } from './issue-drag-area.tsx'
import { useDragSettle } from './use-drag-settle.ts'

const Card = memo(({ id }: { id: string }) => (
  <a
    href="#card"
    className="mb-2 block rounded-board-card border border-surface-border bg-surface p-3 hover:bg-surface-hover data-dragged:opacity-30"
    {...dragItem(id)}
  >
    <span className="flex justify-between text-caption text-faint-foreground">
      <span>{id}</span>
      <span>2 d</span>
    </span>
    <span className="line-clamp-2 text-body">The export loses the last row when two people run it at once</span>
    <span className="flex gap-1 text-micro">
      <span className="rounded-label border px-1">bug</span>
      <span className="rounded-label border px-1">export</span>
    </span>
  </a>
))

const Column = memo(({ id, cards }: { id: string; cards: readonly string[] }) => {
  const isOver = useIsDragOver(id)
  return (
    <div
      {...dropZone(id)}
      data-over={isOver}
      className="h-full w-70 shrink-0 overflow-y-auto contain-strict [content-visibility:auto] bg-surface-sunken p-2 data-[over=true]:bg-accent"
    >
      {cards.map((card) => (
        <Card key={card} id={card} />
      ))}
    </div>
  )
})

function Board({ columnCount, cardsEach }: { columnCount: number; cardsEach: number }) {
  const { columns, setColumns } = useDragSettle(() =>
    Object.fromEntries(
      Array.from({ length: columnCount }, (_, column) => [
        `column-${column}`,
        Array.from({ length: cardsEach }, (__, card) => `card-${column}-${card}`),
      ]),
    ),
  )
  const put = (id: string, over: string | null) =>
    setColumns((held) => {
      const source = Object.keys(held).find((column) => held[column]!.includes(id))!
      const target = Object.keys(held).find((column) => column === over || held[column]!.includes(over!))!
      if (source === target) return held
      const at = held[target]!.indexOf(over!)
      return {
        ...held,
        [source]: held[source]!.filter((card) => card !== id),
        [target]: held[target]!.toSpliced(at === -1 ? Infinity : at, 0, id),
      }
    })
  return (
    <IssueDragArea
      overlay={(id) => (
        <div className="w-64">
          <Card id={`${id} copy`} />
        </div>
      )}
      onStart={() => {}}
      onOver={put}
      onEnd={() => 'glide'}
      onCancel={() => {}}
    >
      <div className="flex h-screen gap-3 overflow-x-auto" data-testid="board">
        {Object.entries(columns).map(([id, cards]) => (
          <Column key={id} id={id} cards={cards} />
        ))}
      </div>
    </IssueDragArea>
  )
}

export interface DragFigures {
  /** The time from the move that starts the drag to the frame that shows the overlay, in ms. */
  start: number
  /** The share of frames over 20 ms while a card is dragged across the columns, from 0 to 1. */
  slowFrames: number
  slowFramesOfEmptyPage: number
}

/** Measures the time until the page has rendered the result of the next pointer move, in ms. */
const nextMoveDrawn = () =>
  new Promise<number>((resolve) =>
    addEventListener(
      'pointermove',
      () => {
        const before = performance.now()
        requestAnimationFrame(() => setTimeout(() => resolve(performance.now() - before)))
      },
      { capture: true, once: true },
    ),
  )

/** Runs inside a page. */
export async function measureDrag({ columnCount = 200, cardsEach = 25, frames = 300 } = {}): Promise<DragFigures> {
  const slowFramesOfEmptyPage = await slowFramesOf(frames)
  const place = document.body.appendChild(document.createElement('div'))
  const root = createRoot(place)
  root.render(<Board columnCount={columnCount} cardsEach={cardsEach} />)
  await new Promise((resolve) => setTimeout(resolve, 1000))

  const from = middleOf(place.querySelector('[data-drag-item=card-0-2]')!)
  const way = (part: number): Place => ({
    x: from.x + (innerWidth - from.x * 2) * (0.5 - Math.cos(part * 12) / 2),
    y: from.y + (innerHeight - from.y * 2) * (0.5 - Math.cos(part * 31) / 2),
  })
  await mouse.press(from)
  const drawn = nextMoveDrawn()
  await mouse.move(from, { x: from.x + 9, y: from.y }, 1)
  const start = await drawn
  const sent: Promise<void>[] = []
  const slowFrames = await slowFramesOf(frames, (index) => sent.push(mouse.move(from, way(index / frames), 1)))
  await Promise.all(sent)
  if (!document.querySelector('[data-dragged]')) throw new Error('Nothing was dragged')
  await mouse.release(from)
  await frame()
  root.unmount()
  place.remove()
  return { start, slowFrames, slowFramesOfEmptyPage }
}

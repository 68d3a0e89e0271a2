import { dragItem, dropZone } from '@quorvel/ui/drag/marks.ts'
import { middleOf, mouse, nextFrame } from '@quorvel/ui/drag/mouse.test-support.ts'
import '@quorvel/ui/styles.css'
import { expect, it } from 'vitest'
import { render, renderHook } from 'vitest-browser-react'
import type { ColumnMap } from '../grouping/board-group.ts'
import { IssueDragArea } from './issue-drag-area.tsx'
import { useBoardDragPan } from './use-board-drag-pan.ts'
import { columnsEqual, useDragSettle } from './use-drag-settle.ts'

it.each<{ a: ColumnMap; b: ColumnMap; equal: boolean }>([
  { a: { x: ['1'], y: [] }, b: { y: [], x: ['1'] }, equal: true },
  { a: { x: ['1'] }, b: { x: ['1'], y: [] }, equal: false },
  { a: { x: ['1', '2'] }, b: { x: ['2', '1'] }, equal: false },
  { a: { x: [] }, b: { y: [] }, equal: false },
])('compares $a and $b by what they hold', ({ a, b, equal }) => {
  expect(columnsEqual(a, b)).toBe(equal)
})

it('takes the cache up again when the last of several moves has ended', async () => {
  const { result, act } = await renderHook(() => useDragSettle(() => ({})))
  const [first, second] = [result.current.beginSettle(), result.current.beginSettle()]
  await act(first)
  await act(first)
  expect([result.current.isSettlingRef.current, result.current.settleVersion]).toEqual([true, 0])
  await act(second)
  expect([result.current.isSettlingRef.current, result.current.settleVersion]).toEqual([false, 1])
})

/** Drags a card down by 150 px and returns the overlay's behaviour after the drop. */
async function dropCard(answer: 'glide' | 'vanish') {
  await render(
    <IssueDragArea
      overlay={() => <p className="w-24">Copy</p>}
      onStart={() => {}}
      onOver={() => {}}
      onEnd={() => answer}
      onCancel={() => {}}
    >
      <div {...dropZone('column')} className="h-80 w-40">
        <p {...dragItem('card')} className="h-10 w-24" />
      </div>
    </IssueDragArea>,
  )
  const card = document.querySelector<HTMLElement>('[data-drag-item=card]')!
  const copy = () => [...document.querySelectorAll('p')].find(({ textContent }) => textContent === 'Copy')
  const [from, slot] = [middleOf(card), card.getBoundingClientRect()]
  const to = { x: from.x, y: from.y + 150 }
  await mouse.press(from)
  await mouse.move(from, to)
  expect(copy()).toBeVisible()
  await mouse.release(to)
  return { card, copy, slot }
}

it('lets the copy of a dropped card glide into its slot', async () => {
  const { card, copy, slot } = await dropCard('glide')
  expect(card).toHaveStyle({ opacity: '0' })
  const landings = document.getAnimations()
  for (const landing of landings) {
    landing.pause()
    landing.currentTime = 169.9
  }
  expect(copy()!.getBoundingClientRect().top).toBeCloseTo(slot.top, 0)
  for (const landing of landings) landing.finish()
  await expect.poll(copy).toBeUndefined()
  expect(card).toHaveStyle({ opacity: '1' })
})

it('takes the copy away at once when the drop was refused', async () => {
  const { card, copy } = await dropCard('vanish')
  expect(copy()).toBeUndefined()
  expect(card).toHaveStyle({ opacity: '1' })
})

function Plane() {
  const { scrollerRef, panHandlers } = useBoardDragPan<HTMLDivElement>()
  return (
    <div ref={scrollerRef} {...panHandlers} data-testid="plane" className="w-72 overflow-x-auto">
      <div className="flex h-40 w-[1000px] items-start gap-40 pl-20">
        <p data-board-card="">A card</p>
      </div>
    </div>
  )
}

it('pans a board by its empty space, between its ends, and leaves the text that had the focus', async () => {
  const screen = await render(
    <>
      <input aria-label="Text" />
      <Plane />
    </>,
  )
  const text = screen.getByLabelText('Text')
  await text.click()
  const plane = screen.getByTestId('plane').element()
  const middle = middleOf(plane)
  const pan = async (way: number, from = middle) => {
    await mouse.press(from)
    await mouse.move(from, { ...from, x: from.x + way })
    await mouse.release({ ...from, x: from.x + way })
    await nextFrame()
    return plane.scrollLeft
  }
  expect(await pan(-4)).toBe(0)
  await expect.element(text).not.toHaveFocus()
  expect(await pan(-100, middleOf(screen.getByText('A card').element()))).toBe(0)
  expect(await pan(-100)).toBeGreaterThan(90)
  expect(await pan(140)).toBe(0)
})

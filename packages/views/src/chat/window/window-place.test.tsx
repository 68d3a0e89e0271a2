/*
 * Checks where the chat window stands and how large it is drawn. The position cases call
 * `anchoredRight` directly, while the size tests render a small window in a container of fixed
 * size and drive it through `useChatResize`, the store and pointer events. The hook's latest
 * result is kept in `size`, which the tests read after each render.
 */
import { createChatStore, registerChatStore, useChatStore } from '@quorvel/core/chat/chat-store.ts'
import { defaultStorage } from '@quorvel/core/platform/storage.ts'
import { useLayoutEffect, useRef } from 'react'
import { beforeEach, expect, it, vi } from 'vitest'
import { render } from 'vitest-browser-react'
import { ChatResizeHandles } from './chat-resize-handles.tsx'
import { anchoredRight } from './use-chat-window-anchor.ts'
import { useChatResize } from './use-chat-resize.ts'

// The container spans 100 to 1000 and the window is 400 wide, so its left edge may lie between 108
// and 592. A control at 300 gives 1000 - 300 - 400 = 300, one at 900 is held at 592 and gives 8,
// and one at 90 is held at 108 and gives 492.
it.each([
  { where: 'above its control', left: 300, right: 300 },
  { where: 'inside the right edge', left: 900, right: 8 },
  { where: 'inside the left edge', left: 90, right: 492 },
  { where: 'in the corner without a control', left: undefined, right: 8 },
])('stands $where', ({ left, right }) => {
  const control = left === undefined ? undefined : new DOMRect(left, 700, 80, 22)
  expect(anchoredRight(new DOMRect(100, 0, 900, 600), control, 400)).toBe(right)
})

let size: ReturnType<typeof useChatResize>
function Window() {
  const ref = useRef<HTMLDivElement>(null)
  const current = useChatResize(ref)
  // Without a dependency list this runs after every render, so `size` never holds callbacks or
  // sizes of an earlier one.
  useLayoutEffect(() => {
    size = current
  })
  return (
    <div ref={ref} data-testid="window" style={{ position: 'absolute', inset: 0 }}>
      <ChatResizeHandles onDragStart={current.startDrag} />
    </div>
  )
}
const at = (width: number, height: number) => (
  <div style={{ width, height, position: 'relative' }}>
    <Window />
  </div>
)
const drawn = () => [size.renderWidth, size.renderHeight]

beforeEach(() => {
  for (const name of ['width', 'height', 'expanded']) localStorage.removeItem(`quorvel:chat:${name}`)
  registerChatStore(createChatStore({ storage: defaultStorage }))
})

it('keeps its stored size, and shows what the page has room for', async () => {
  useChatStore.getState()?.setChatSize(500, 500)
  const screen = await render(at(1000, 1000))
  expect(drawn()).toEqual([500, 500])
  await screen.rerender(at(500, 1000))
  // Only the drawn width shrinks, to 92 percent of the container. The stored 500 is what lets the
  // window grow back below.
  await vi.waitFor(() => expect(drawn()).toEqual([460, 500]))
  expect(useChatStore.getState()?.chatWidth).toBe(500)
  await screen.rerender(at(1000, 1000))
  await vi.waitFor(() => expect(drawn()).toEqual([500, 500]))
})

it('grows to the whole page and back to its least size, and can be dragged out of either', async () => {
  const screen = await render(at(1000, 1000))
  await vi.waitFor(() => expect(size.boundsReady).toBe(true))
  size.toggleExpand()
  await vi.waitFor(() => expect(drawn()).toEqual([920, 920]))

  const corner = screen.container.querySelector('[data-chat-resize=corner]')!
  // The dispatched events belong to no active pointer, for which the browser's own method would
  // throw.
  corner.setPointerCapture = () => {}
  const point = (type: string, clientX: number, clientY: number) =>
    new PointerEvent(type, { clientX, clientY, buttons: type === 'pointerup' ? 0 : 1, bubbles: true, cancelable: true })
  corner.dispatchEvent(point('pointerdown', 100, 100))
  // Moving 120 right and 800 down shrinks the window from its top left corner: 920 - 120 = 800
  // wide, while 920 - 800 = 120 is below the least height and becomes 480.
  document.dispatchEvent(point('pointermove', 220, 900))
  document.dispatchEvent(point('pointerup', 220, 900))
  await vi.waitFor(() => expect(drawn()).toEqual([800, 480]))
  expect(useChatStore.getState()).toMatchObject({ isExpanded: false, chatWidth: 800, chatHeight: 480 })

  size.toggleExpand()
  await vi.waitFor(() => expect(size.isAtMax).toBe(true))
  size.toggleExpand()
  await vi.waitFor(() => expect(drawn()).toEqual([360, 480]))
})

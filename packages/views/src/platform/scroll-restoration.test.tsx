import { page } from 'vitest/browser'
import { beforeEach, expect, it, vi } from 'vitest'
import { render } from 'vitest-browser-react'
import { frame } from '../testing/frames.ts'
import {
  ScrollRestorationProvider,
  useRestoredScrollOffset,
  useRestoredScrollRef,
  type ScrollEntry,
  type ScrollRestorationAdapter,
} from './scroll-restoration.tsx'

const captured = vi.fn<(key: string, top: number) => void>()
beforeEach(() => captured.mockReset())

const keeping = (entry: ScrollEntry): ScrollRestorationAdapter => ({
  get: () => entry,
  registerScrollRoot: (key, element) => () => captured(key, element.scrollTop),
})

function Container({ height }: { height: number }) {
  const attach = useRestoredScrollRef('page')
  const offset = useRestoredScrollOffset('page')
  return (
    <div ref={attach} data-testid="scroller" style={{ width: 100, height: 100, overflow: 'auto' }}>
      <div style={{ width: 1000, height }}>{offset ?? 'no offset'}</div>
    </div>
  )
}
const scroller = () => page.getByTestId('scroller').element() as HTMLElement
async function frames(count: number) {
  for (let left = count; left > 0; left -= 1) await frame()
}

it('comes back to where it was as its content arrives, and saves where it is left', async () => {
  const adapter = keeping({ top: 600 })
  const view = (height: number) => (
    <ScrollRestorationProvider adapter={adapter}>
      <Container height={height} />
    </ScrollRestorationProvider>
  )
  const { rerender, unmount } = await render(view(200))
  expect(scroller().scrollTop).toBe(100)
  await rerender(view(2000))
  await expect.poll(() => scroller().scrollTop).toBe(600)
  await unmount()
  expect(captured).toHaveBeenCalledExactlyOnceWith('page', 600)
})

it.each([
  { who: 'the person', move: (at: HTMLElement) => at.dispatchEvent(new WheelEvent('wheel')) },
  { who: 'a jump to some place', move: () => {} },
])('lets $who have their way at once', async ({ move }) => {
  await render(
    <ScrollRestorationProvider adapter={keeping({ top: 600 })}>
      <Container height={2000} />
    </ScrollRestorationProvider>,
  )
  await frames(2)
  move(scroller())
  scroller().scrollTop = 40
  await frames(4)
  expect(scroller().scrollTop).toBe(40)
})

it.each([
  { entry: { top: 0, left: 300 }, at: [0, 300] },
  { entry: { top: 0, left: 0 }, at: [0, 0] },
])('restores $entry without an offset for virtual lists', async ({ entry, at }) => {
  await render(
    <ScrollRestorationProvider adapter={keeping(entry)}>
      <Container height={2000} />
    </ScrollRestorationProvider>,
  )
  expect([scroller().scrollTop, scroller().scrollLeft]).toEqual(at)
  await expect.element(page.getByText('no offset')).toBeInTheDocument()
})

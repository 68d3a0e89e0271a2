/*
 * Renders the footer inside a real scroll container and checks what it shows in each state and
 * when it asks for more. The spacer above it decides whether the end starts in view: without a gap
 * it does, with 2000 pixels in a box 300 high it doesn't.
 */
import { I18nProvider } from '@quorvel/core/i18n/i18n-provider.tsx'
import english from '@quorvel/core/locales/en.ts'
import { expect, it, vi } from 'vitest'
import { render } from 'vitest-browser-react'
import { ListLoadMoreFooter, type ListLoadMoreFooterProps } from './list-load-more-footer.tsx'

const resources = { en: english }
const Footer = ({ gap = 0, ...props }: Partial<ListLoadMoreFooterProps> & { gap?: number }) => (
  <I18nProvider locale="en" resources={resources}>
    <div data-testid="scroller" style={{ height: 300, overflow: 'auto' }}>
      <div style={{ height: gap }} />
      <ListLoadMoreFooter hasMore={false} isLoading={false} total={0} onLoadMore={() => {}} {...props} />
    </div>
  </I18nProvider>
)

// The threshold is 50 and the comparison is strict, so a total of 50 ends silently and 51 gets the
// closing text. An error without a retry handler falls through to the same ending.
it.each([
  { what: 'a column of one page', props: { total: 50 }, text: '' },
  { what: 'a longer one', props: { total: 51 }, text: 'No more issues' },
  { what: 'a page on its way', props: { hasMore: true, isLoading: true }, text: 'Loading issues…' },
  { what: 'a page that failed', props: { isError: true, onRetry: () => {} }, text: 'Could not load more. Try again' },
  { what: 'a failure that nobody can mend', props: { isError: true, total: 51 }, text: 'No more issues' },
])('ends $what', async ({ props, text }) => {
  const screen = await render(<Footer {...props} />)
  await expect.poll(() => screen.getByTestId('scroller').element().textContent).toBe(text)
})

it('asks for a page each time that the end comes into view, and not while it stays there', async () => {
  const [first, latest] = [vi.fn(), vi.fn()]
  const screen = await render(<Footer gap={2000} hasMore onLoadMore={first} />)
  const scroller = screen.getByTestId('scroller').element()
  // The observer isn't set up again for a new handler, yet it must call the one from the latest
  // render.
  await screen.rerender(<Footer gap={2000} hasMore onLoadMore={latest} />)
  scroller.scrollTop = 2000
  await expect.poll(() => latest).toHaveBeenCalledTimes(1)
  // Loading starts and ends while the footer stays in view, which must not count as a new
  // appearance.
  await screen.rerender(<Footer gap={2000} hasMore isLoading onLoadMore={latest} />)
  await screen.rerender(<Footer gap={2000} hasMore onLoadMore={latest} />)
  scroller.scrollTop = 0
  // Two frames give the observer time to report that the footer has left. Without that report, the
  // jump back could pass as no change and bring no second call.
  await new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)))
  expect(latest).toHaveBeenCalledTimes(1)
  scroller.scrollTop = 2000
  await expect.poll(() => latest).toHaveBeenCalledTimes(2)
  expect(first).not.toHaveBeenCalled()
})

/*
 * Tests when changed `resetKeys` clear a caught error. Each case first renders content that
 * throws, then content that doesn't, so the text on the page tells whether the boundary has reset.
 */
import { page } from 'vitest/browser'
import { beforeEach, expect, it, vi } from 'vitest'
import { render } from 'vitest-browser-react'
import { ErrorBoundary } from './error-boundary.tsx'

const Broken = ({ id }: { id: string }) => {
  if (id === 'broken') throw new Error('No such block')
  return <p>Shows {id}</p>
}
const view = (id: string, resetKeys?: unknown[], onError?: () => void) => (
  <ErrorBoundary resetKeys={resetKeys} onError={onError} fallback={(error) => <p>{String(error)}</p>}>
    <Broken id={id} />
  </ErrorBoundary>
)

// The errors are expected, so their logs are muted. `void` matters: Vitest would call a returned
// function, here the spy, as cleanup.
beforeEach(() => void vi.spyOn(console, 'error').mockImplementation(() => {}))

// NaN is there because it doesn't equal itself with `===` and would look like a changed key.
it.each([
  { what: 'another key', before: ['a'], after: ['b'], shown: 'Shows fine' },
  { what: 'one key more', before: ['a'], after: ['a', 'b'], shown: 'Shows fine' },
  { what: 'the same keys', before: ['a', Number.NaN], after: ['a', Number.NaN], shown: 'Error: No such block' },
  { what: 'keys where there were none', before: undefined, after: ['a'], shown: 'Error: No such block' },
])('after a failure, $what: $shown', async ({ before, after, shown }) => {
  const onError = vi.fn<() => void>()
  const { rerender } = await render(view('broken', before, onError))
  await expect.element(page.getByText('Error: No such block')).toBeVisible()
  expect(onError).toHaveBeenCalledOnce()
  await rerender(view('fine', after, onError))
  await expect.element(page.getByText(shown)).toBeVisible()
})

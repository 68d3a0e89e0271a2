/*
 * Checks in a real browser which text the animated figures expose to assistive technology, since
 * the visible digits are separate elements.
 */
import { page } from 'vitest/browser'
import { expect, it } from 'vitest'
import { render } from 'vitest-browser-react'
import { CappedNumberFlow, CompactNumberFlow, CurrencyNumberFlow, DurationNumberFlow } from './number-flows.tsx'

// The cases sit at edges: 1234.5 loses its cents and rounds up, 999,960 moves on to the next unit
// instead of reading 1000K, and 120 is spoken in full although 99+ is shown.
it.each([
  { said: '$99.50', figure: <CurrencyNumberFlow value={99.5} locales="en" /> },
  { said: '$1235', figure: <CurrencyNumberFlow value={1234.5} locales="en" /> },
  { said: '999', figure: <CompactNumberFlow value={999} locales="en" /> },
  { said: '1,3k', figure: <CompactNumberFlow value={1320} locales="fr" suffixCase="lower" /> },
  { said: '1M', figure: <CompactNumberFlow value={999_960} locales="en" /> },
  { said: '120', figure: <CappedNumberFlow value={120} /> },
])('says a figure whole: $said', async ({ said, figure }) => {
  await render(figure)
  await expect.element(page.getByRole('img', { name: said, exact: true })).toBeInTheDocument()
})

// NaN covers the path where the label has no figures and is returned as plain text.
it.each([
  { seconds: 125, said: '2m 5s' },
  { seconds: Number.NaN, said: 'Just now' },
])('says $seconds seconds as "$said"', async ({ seconds, said }) => {
  await render(<DurationNumberFlow seconds={seconds} lessThanMinuteLabel="Just now" />)
  await expect.element(page.getByText(said)).toBeInTheDocument()
})

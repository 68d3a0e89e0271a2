/*
 * Renders the inline summary in a real browser and checks what its pill says and how it looks. The
 * stylesheet is imported because the second test reads computed styles, which class names alone
 * wouldn't produce. Both tests build their pull requests through the schema, as data from the
 * server would be.
 */
import '@quorvel/ui/styles.css'
import { PullRequestSchema } from '@quorvel/core/api/endpoints/source-control.ts'
import { expect, it } from 'vitest'
import { render } from 'vitest-browser-react'
import { page } from 'vitest/browser'
import { stillNavigation } from '../testing/still-navigation.ts'
import { testCache } from '../testing/test-cache.ts'
import { WindowProviders } from '../testing/window-providers.tsx'
import { PullRequestInlineSummary } from './pull-request-inline-summary.tsx'

// The merged case has a stale snapshot but expects no dimming, unlike the failed one. A `title` of
// null means that the pill has no tooltip attribute.
it.each([
  { fields: { state: 'merged', snapshot_stale: true }, pill: 'Merged', title: null, stale: false },
  {
    fields: { checks_rollup: 'pending', checks_passed: 2, checks_total: 5, checks_running: 3 },
    pill: '2/5',
    title: 'Checks: 2 of 5 passed, 3 running',
    stale: false,
  },
  {
    fields: { checks_rollup: 'failure', checks_failed: 1, checks_total: 3, snapshot_stale: true },
    pill: '1/3 failed',
    title: null,
    stale: true,
  },
  { fields: { merge_state_status: 'clean' }, pill: 'Ready', title: 'Can be merged', stale: false },
])('says "$pill" of a pull request', async ({ fields, pill, title, stale }) => {
  // The fields of a case come last, so that they can override the open state.
  const pr = PullRequestSchema.parse({ id: 'p', number: 12, title: 'Fix it', state: 'open', ...fields })
  await render(
    <WindowProviders client={testCache()} navigation={stillNavigation()} slug="fen">
      <PullRequestInlineSummary pr={pr} />
    </WindowProviders>,
  )
  // Number and pill follow each other without a space in the text content, as in "#12Merged".
  await expect.element(page.getByRole('link')).toHaveTextContent(`#12${pill}`)
  const shown = page.getByText(pill).element()
  expect(shown.getAttribute('title')).toBe(title)
  expect(shown.classList.contains('opacity-60')).toBe(stale)
})

// Both summaries differ in the stale flag alone, so a difference in animation can only come from
// it.
it('stands still while what it says may be out of date', async () => {
  const pr = { id: 'p', number: 12, state: 'open', checks_rollup: 'pending', checks_total: 5 }
  await render(
    <WindowProviders client={testCache()} navigation={stillNavigation()} slug="fen">
      <PullRequestInlineSummary pr={PullRequestSchema.parse(pr)} />
      <PullRequestInlineSummary pr={PullRequestSchema.parse({ ...pr, snapshot_stale: true })} />
    </WindowProviders>,
  )
  // The icons come in document order: the fresh one first, then the stale one, whose
  // `animate-none` must win over the spinner's own animation.
  const spinners = [...document.querySelectorAll('[data-slot=verdict-pill] svg')]
  expect(spinners.map((spinner) => getComputedStyle(spinner).animationName)).toEqual(['star-turn', 'none'])
})

/*
 * Tests the row of pull request chips in two steps: first the arithmetic that decides how many
 * items fit, as a plain function, then the rendered chips in a real browser. The stylesheet is
 * imported because the chips are measured, and without it their widths would be different.
 */
import '@quorvel/ui/styles.css'
import { fittingItems } from '@quorvel/ui/hooks/use-single-row-fit.ts'
import { expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { openFen } from '../../settings/settings.test-support.tsx'
import { render } from 'vitest-browser-react'
import { IssuePullRequestChips } from './issue-pull-request-chips.tsx'

/**
 * The same numbers as `CHIP_GAP` and `OVERFLOW_RESERVE` in the component, repeated here because it
 * doesn't export them.
 */
const spacing = { gap: 4, reserve: 24 }

// Two items need 60 + 4 + 60 = 124 pixels. If a count always follows, a further gap of 4 and the
// reserve of 24 raise this to 152.
it.each([
  { when: 'all fit exactly and nothing follows', widths: [60, 60], available: 124, onOverflow: true, fit: 2 },
  { when: 'one pixel is missing', widths: [60, 60], available: 123, onOverflow: true, fit: 1 },
  { when: 'a count always follows', widths: [60, 60], available: 124, onOverflow: false, fit: 1 },
  { when: 'there is room for the count too', widths: [60, 60], available: 152, onOverflow: false, fit: 2 },
  { when: 'not even the first fits', widths: [60, 60], available: 20, onOverflow: true, fit: 0 },
])('fits $fit of 2 when $when', ({ widths, available, onOverflow, fit }) =>
  expect(fittingItems(widths, available, { ...spacing, reserveOnOverflow: onOverflow })).toBe(fit),
)

/**
 * The id comes from the number, and the chips use it as their key, so numbers must differ within
 * one list.
 */
const pr = (number: number, repo_name = 'app') => ({
  id: String(number),
  number,
  title: `Change ${number}`,
  state: 'open',
  html_url: `https://code.example/${number}`,
  repo_owner: 'fen',
  repo_name,
})

const Slot = ({ width, pulls, max = 2 }: { width: number; pulls: ReturnType<typeof pr>[]; max?: number }) => (
  <div data-testid="slot" style={{ width, display: 'flex' }}>
    <IssuePullRequestChips pullRequests={pulls} max={max} insideLink />
  </div>
)

it('gives way to a count as its slot narrows, and comes back with the room', async () => {
  const { inWindow } = openFen()
  const pulls = [pr(1), pr(2)]
  const { rerender } = await render(inWindow(<Slot width={400} pulls={pulls} />))
  const slot = page.getByTestId('slot')
  await expect.element(slot.getByRole('link')).toHaveLength(2)
  // The second chip no longer fits, so the count replaces it.
  await rerender(inWindow(<Slot width={60} pulls={pulls} />))
  await expect.element(slot.getByRole('link')).toHaveLength(1)
  await expect.element(slot.getByText('+1')).toBeVisible()
  // The chips can only come back because the hidden row still measures every candidate, including
  // those that aren't visible.
  await rerender(inWindow(<Slot width={400} pulls={pulls} />))
  await expect.element(slot.getByRole('link')).toHaveLength(2)
  await expect.element(slot.getByText('+1')).not.toBeInTheDocument()
  // If the pull requests belong to several repositories, the chips show the repository's name. This also applies if only one of them is
  // visible.
  await rerender(inWindow(<Slot width={400} pulls={[pr(1), pr(2), pr(3, 'site')]} />))
  // Width isn't the reason here: the third pull request exceeds the `max` of 2.
  await expect.element(slot.getByText('+1')).toBeVisible()
  // "Open" is the state text for screen readers, followed by the repository's name and the number.
  await expect.element(slot.getByRole('link').first()).toHaveTextContent('Openapp#1')
  // A single chip stays, however narrow the slot is.
  await rerender(inWindow(<Slot width={30} pulls={[pr(1)]} />))
  await expect.element(slot.getByRole('link')).toHaveLength(1)
})

it('opens a pull request outside, and never the card around it', async () => {
  const open = vi.spyOn(window, 'open').mockReturnValue(null)
  const onCard = vi.fn()
  const { inWindow } = openFen()
  await render(
    inWindow(
      // oxlint-disable-next-line jsx-a11y/no-static-element-interactions
      <div onClick={onCard} onAuxClick={onCard} onPointerDown={onCard} onKeyDown={onCard}>
        <Slot width={400} pulls={[pr(7), pr(8)]} />
      </div>,
    ),
  )
  const chip = page.getByRole('link').first()
  await chip.click()
  await chip.click({ button: 'middle' })
  // The key press goes to the focused element, which is the chip after the clicks.
  await userEvent.keyboard('{Enter}')
  // Exactly one call for each of the three ways to open it.
  expect(open.mock.calls.map(([url]) => url)).toEqual(Array(3).fill('https://code.example/7'))
  expect(onCard).not.toHaveBeenCalled()
  open.mockRestore()
})

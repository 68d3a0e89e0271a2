/*
 * Renders one chip in a browser, first in full and then negated and compact, and checks its text,
 * its tooltip and its remove button. `onRemove` is a mock, so a click is only counted and the chip
 * stays on the page.
 */
import '@quorvel/ui/styles.css'
import { expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { InWindow } from '../../../actors/actors.test-support.tsx'
import { ChipSpan } from './chip-span.tsx'

it('names what it filters by, says only what it leaves out, and can be removed', async () => {
  const onRemove = vi.fn<() => void>()
  const chip = { key: 'status', icon: <i />, label: 'Status', value: 'Done', negated: false, onRemove }
  const { rerender } = await render(<ChipSpan chip={chip} />, { wrapper: InWindow })
  // Queries the document again at each use, so that the checks after `rerender` read the current
  // element.
  const element = () => document.querySelector('[data-slot=filter-chip]')!
  expect([element().textContent, element().getAttribute('title')]).toEqual(['StatusDone', null])
  await rerender(<ChipSpan chip={{ ...chip, negated: true }} compact />)
  expect([element().textContent, element().getAttribute('title')]).toEqual(['is notDone', 'Status is not Done'])
  await page.getByRole('button', { name: 'Remove filter: Status' }).click()
  expect(onRemove).toHaveBeenCalledOnce()
})

/*
 * Checks in a browser that the metadata dialog can be used by keyboard alone, from opening it to
 * closing it.
 */
import '@quorvel/ui/styles.css'
import { expect, it } from 'vitest'
import { render } from 'vitest-browser-react'
import { page, userEvent } from 'vitest/browser'
import { stillNavigation } from '../../../../testing/still-navigation.ts'
import { testCache } from '../../../../testing/test-cache.ts'
import { WindowProviders } from '../../../../testing/window-providers.tsx'
import { MetadataSection } from './metadata-section.tsx'

it('shows the metadata in a dialog that one key opens and another closes', async () => {
  await render(
    <WindowProviders client={testCache()} navigation={stillNavigation()} slug="larkwing">
      <MetadataSection metadata={{ branch: 'fern/merge-edits' }} />
    </WindowProviders>,
  )
  // The button is in the section header, so it is reachable although the section starts closed.
  page.getByRole('button', { name: 'View all metadata' }).element().focus()
  await userEvent.keyboard('{Enter}')
  const dialog = page.getByRole('dialog')
  await expect.element(dialog.getByText('fern/merge-edits')).toBeVisible()
  // The focus has to be on the entries and not on a button, whose tooltip would take the first
  // Escape.
  await expect.element(dialog.getByRole('region')).toHaveFocus()
  // Pressed once on purpose: a single Escape must close the dialog.
  await userEvent.keyboard('{Escape}')
  await expect.element(dialog).not.toBeInTheDocument()
})

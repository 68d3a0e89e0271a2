/*
 * Checks in a browser that toasts make room for the batch bar only while the tab with the bar is
 * shown. The stylesheet is imported because the test reads a computed position.
 */
import '@quorvel/ui/styles.css'
import { Toaster } from '@quorvel/ui/testing/toaster.tsx'
import { Activity, type ActivityProps } from 'react'
import { toast } from 'sonner'
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { stillNavigation } from '../../testing/still-navigation.ts'
import { testCache } from '../../testing/test-cache.ts'
import { WindowProviders } from '../../testing/window-providers.tsx'
import { CollectionBatchBar } from './collection-batch-bar.tsx'

it('has toasts above it only while its tab is shown', async () => {
  const client = testCache()
  // Only the mode differs between renders, so React keeps the same bar. The toaster is outside
  // `Activity` and stays visible when the tab is hidden.
  const tab = (mode: ActivityProps['mode']) => (
    <WindowProviders client={client} navigation={stillNavigation()} slug="acme">
      <Activity mode={mode}>
        <CollectionBatchBar count={1} onClear={() => {}}>
          Archive
        </CollectionBatchBar>
      </Activity>
      <Toaster />
    </WindowProviders>
  )
  const { rerender } = await render(tab('visible'))
  toast('Saved')
  await expect.element(page.getByText('Saved')).toBeVisible()
  const bottom = () => getComputedStyle(document.querySelector('[data-sonner-toaster]')!).bottom
  await expect.poll(bottom).toBe('80px')
  // A hidden `Activity` keeps its DOM, so the bar still exists here but must no longer move the
  // toasts.
  await rerender(tab('hidden'))
  await expect.poll(bottom).not.toBe('80px')
  await rerender(tab('visible'))
  await expect.poll(bottom).toBe('80px')
})

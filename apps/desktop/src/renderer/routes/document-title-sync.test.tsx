/*
 * Renders the title component with a fixed path and a fake API, then checks the title while it is
 * mounted and after it is gone.
 */
import { useFakeApi } from '@quorvel/core/issues/testing/fake-api.ts'
import { stillNavigation } from '@quorvel/views/testing/still-navigation.ts'
import { testCache } from '@quorvel/views/testing/test-cache.ts'
import { WindowProviders } from '@quorvel/views/testing/window-providers.tsx'
import { expect, it } from 'vitest'
import { render } from 'vitest-browser-react'
import { DocumentTitleSync } from './document-title-sync.ts'

it('shows the page in the window title until the person has signed out', async () => {
  useFakeApi({ listWorkspaces: async () => [] })
  const before = document.title
  const { unmount } = await render(
    <WindowProviders client={testCache()} navigation={stillNavigation({ pathname: '/acme/projects' })} slug="acme">
      <DocumentTitleSync />
    </WindowProviders>,
  )
  // Polls because the title is set in an effect and may change again after the first render.
  await expect.poll(() => document.title).toBe('Projects')
  // Unmounting runs the cleanup that a sign-out triggers.
  await unmount()
  expect(document.title).toBe(before)
})

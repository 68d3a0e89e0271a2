import type { InboxOpenMessage } from '@quorvel/core/desktop/bridge.ts'
import { useInboxSelectionStore } from '@quorvel/core/inbox/inbox-selection-store.ts'
import { stillNavigation } from '@quorvel/views/testing/still-navigation.ts'
import { testCache } from '@quorvel/views/testing/test-cache.ts'
import { WindowProviders } from '@quorvel/views/testing/window-providers.tsx'
import { expect, it, vi } from 'vitest'
import { render } from 'vitest-browser-react'
import { DesktopInboxBridge } from './inbox-bridge.ts'

it('makes the issue of a clicked notification scroll to the comment, even if the issue is already open', async () => {
  let click!: (item: InboxOpenMessage) => void
  vi.stubGlobal('desktopAPI', { onInboxOpen: (callback: typeof click) => void (click = callback) })
  const push = vi.fn<(url: string) => void>()
  await render(
    <WindowProviders client={testCache()} navigation={stillNavigation({ push })} slug="home">
      <DesktopInboxBridge />
    </WindowProviders>,
  )
  click({ slug: 'home', itemId: 'n', issueKey: 'i' })
  expect(push).toHaveBeenCalledWith('/home/inbox?issue=i')
  expect(useInboxSelectionStore.getState().landing).toMatchObject({ issueId: 'i', landed: false })
})

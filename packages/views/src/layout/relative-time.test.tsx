/*
 * Checks in a real browser that hovering over a relative time reveals the full date in the user's
 * own time zone.
 */
import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { signInAs } from '../testing/sign-in-as.ts'
import { stillNavigation } from '../testing/still-navigation.ts'
import { testCache } from '../testing/test-cache.ts'
import { WindowProviders } from '../testing/window-providers.tsx'
import { RelativeTime } from './relative-time.tsx'

it('tells the exact time in the chosen time zone', async () => {
  signInAs('mira')
  // Must follow `signInAs`, because it copies the signed-in user and replaces only the time zone.
  useAuthStore.setState({ user: { ...useAuthStore.getState().user!, timezone: 'Asia/Tokyo' } })
  await render(
    <WindowProviders client={testCache()} navigation={stillNavigation()} slug="fen">
      <RelativeTime date="2026-01-02T20:04:05Z" />
    </WindowProviders>,
  )
  await page.getByRole('time').hover()
  // Tokyo is 9 hours ahead of UTC, so 20:04 on January 2 becomes 5:04 on January 3.
  await expect.element(page.getByText('Saturday, January 3, 2026 at 5:04 AM')).toBeVisible()
})

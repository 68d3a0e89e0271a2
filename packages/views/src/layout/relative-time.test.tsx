import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { show } from '../issues/pickers/pickers.test-support.tsx'
import { RelativeTime } from './relative-time.tsx'

it('tells the exact time in the chosen time zone', async () => {
  await show(<RelativeTime date="2026-01-02T20:04:05Z" />)
  useAuthStore.setState({ user: { ...useAuthStore.getState().user!, timezone: 'Asia/Tokyo' } })
  await page.getByRole('time').hover()
  await expect.element(page.getByText('Saturday, January 3, 2026 at 5:04 AM')).toBeVisible()
})

/*
 * Steps a fake clock over each boundary between the stages of waiting, and checks the time and the
 * advice shown on both sides of it.
 */
import '@quorvel/ui/styles.css'
import { configStore } from '@quorvel/core/config/config-store.ts'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { stillNavigation } from '../../testing/still-navigation.ts'
import { testCache } from '../../testing/test-cache.ts'
import { WindowProviders } from '../../testing/window-providers.tsx'
import { CliWaitingStatus } from './cli-waiting-status.tsx'

// Fakes only what the counter needs. `setTimeout` stays real, so that other waiting in the page
// goes on.
beforeEach(() => void vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'Date'], now: 0 }))
afterEach(() => void vi.useRealTimers())

it('counts while the dialog is open, and gives other advice the longer it takes', async () => {
  configStore.getState().setDaemonConfig({ daemonSetupTarget: 'cloud' })
  const status = (isOpen: boolean) => (
    <WindowProviders client={testCache()} navigation={stillNavigation()} slug="">
      <CliWaitingStatus dialogOpen={isOpen} />
    </WindowProviders>
  )
  const { rerender } = await render(status(true))
  // `seconds` is added to the time already passed: 14, then 1 more, gives "0:15".
  const shows = async (seconds: number, time: string, advice: string) => {
    vi.advanceTimersByTime(seconds * 1000)
    await expect.element(page.getByText(time, { exact: true })).toBeVisible()
    await expect.element(page.getByText(advice)).toBeVisible()
  }
  await shows(14, '0:14', 'It appears here as soon as')
  await shows(1, '0:15', 'Does the terminal still ask')
  await shows(29, '0:44', 'Does the terminal still ask')
  await shows(1, '0:45', 'This takes longer than usual')
  await shows(44, '1:29', 'This takes longer than usual')
  await shows(1, '1:30', 'skip this for now')
  // Closing ends the count. After reopening it starts at "0:00" with the first advice, not at
  // "1:30".
  await rerender(status(false))
  await rerender(status(true))
  await shows(0, '0:00', 'It appears here as soon as')
})

import { expect, it, onTestFinished, vi } from 'vitest'
import { render } from 'vitest-browser-react'
import { useToday } from './use-today.ts'

const Screen = () => useToday()

it('shows the new date soon after the computer has slept past midnight', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'] })
  onTestFinished(() => void vi.useRealTimers())
  vi.setSystemTime(new Date(2026, 2, 4, 18))
  const page = await render(<Screen />)
  expect(page.container.textContent).toBe('2026-03-04')

  // Timers stand still while the computer sleeps, so only the clock advances.
  vi.setSystemTime(new Date(2026, 2, 5, 9))
  await vi.advanceTimersByTimeAsync(60_000)
  await vi.waitFor(() => expect(page.container.textContent).toBe('2026-03-05'))
})

/*
 * Checks that the quit handler works a second time when a quit that it had already let through is
 * cancelled afterwards.
 */
import { expect, it, vi } from 'vitest'
import { createDaemonQuitHandler } from './quit-guard.ts'

// The handler's module imports these names when it loads. Empty objects suffice, because the steps
// below replace everything that would use them.
vi.mock('electron', () => ({ app: {}, BrowserWindow: {}, dialog: {} }))

it('stops the daemon again on the next quit, after a page has cancelled the first', async () => {
  let cancel = () => {}
  const steps = {
    loadPrefs: () => ({ autoStart: true, autoStop: true }),
    pause: vi.fn(() => {}),
    resume: vi.fn(() => {}),
    stop: () => Promise.resolve(true),
    confirmIgnore: () => Promise.resolve(false),
    quit: vi.fn((onCancel: () => void) => void (cancel = onCancel)),
  }
  const beforeQuit = createDaemonQuitHandler(steps)
  const isPrevented = () => {
    const preventDefault = vi.fn(() => {})
    beforeQuit({ preventDefault })
    return preventDefault.mock.calls.length > 0
  }
  expect(isPrevented()).toBe(true)
  await vi.waitFor(() => expect(steps.quit).toHaveBeenCalledOnce())
  // This is the quit that the handler itself asked for, so it must pass.
  expect(isPrevented()).toBe(false)
  expect(steps.resume).not.toHaveBeenCalled()

  cancel()
  expect(steps.resume).toHaveBeenCalledExactlyOnceWith(true)
  // The cancelled quit must not leave the handler open, or the daemon would outlive the next one.
  expect(isPrevented()).toBe(true)
  await vi.waitFor(() => expect(steps.quit).toHaveBeenCalledTimes(2))
  expect(steps.pause).toHaveBeenCalledTimes(2)
})

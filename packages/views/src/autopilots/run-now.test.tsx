/*
 * Checks which message a manual run ends with, for each kind of answer from the server. The toast
 * functions are replaced by one recorder, so a test can compare both the kind of message and its
 * text.
 */
import { ApiError } from '@quorvel/core/api/api-error.ts'
import { toast } from 'sonner'
import { page } from 'vitest/browser'
import { beforeEach, expect, it, vi } from 'vitest'
import { show } from '../issues/pickers/pickers.test-support.tsx'
import { useRunAutopilotNow } from './use-run-autopilot-now.ts'

const told = vi.fn<(kind: string, text: unknown) => void>()
// All three kinds are recorded in one place, so a second message of another kind would fail the
// test too.
for (const kind of ['success', 'warning', 'error'] as const)
  vi.spyOn(toast, kind).mockImplementation((text) => {
    told(kind, text)
    return kind
  })
beforeEach(() => told.mockClear())

function RunButton() {
  const { runNow, isPending } = useRunAutopilotNow()
  return (
    <button type="button" disabled={isPending} onClick={() => void runNow('a')}>
      Run
    </button>
  )
}

/**
 * The message and the code differ on purpose, to show which of them the user gets to read.
 */
const refusal = (code: string) => new ApiError('In the server’s words.', 409, 'Conflict', { code })

// "moon_phase" stands for a code that the client doesn't know. A skipped run then gets a general
// hint, while a refusal falls back to the server's message.
it.each([
  [{ status: 'issue_created' }, 'success', 'Run started'],
  [{ status: 'skipped', reason_code: 'attribution_blocked' }, 'warning', /on whose behalf/],
  [{ status: 'skipped', reason_code: 'moon_phase' }, 'warning', /Check the agent/],
  [{ status: 'failed' }, 'error', /Check the agent/],
  [refusal('runtime_offline'), 'error', /runtime is offline/],
  [refusal('moon_phase'), 'error', 'In the server’s words.'],
  [new Error(''), 'error', 'Could not start the run. Try again.'],
])('tells what came of %o', async (outcome, kind, text) => {
  // The rejection is created only when the button is clicked, so no promise is rejected before
  // something handles it.
  const triggerAutopilot = () => (outcome instanceof Error ? Promise.reject(outcome) : Promise.resolve(outcome))
  await show(<RunButton />, { server: { triggerAutopilot } })
  await page.getByRole('button').click()
  await expect.poll(() => told.mock.calls).toEqual([[kind, expect.stringMatching(text)]])
  await expect.element(page.getByRole('button')).toBeEnabled()
})

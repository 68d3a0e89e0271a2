/*
 * Drives the schedule editor and the dialog around it in a browser, with a simulated server that
 * answers the cron previews. The editor tests keep the value in a small host component, so that a
 * change returns to the editor as its new value. The dialog tests look at the arguments of the
 * update call instead.
 */
import '@quorvel/ui/styles.css'
import type { AutopilotTrigger } from '@quorvel/core/api/endpoints/autopilots.ts'
import { getDefaultScheduleConfig, toCron, type ScheduleConfig } from '@quorvel/core/schedules/schedule-config.ts'
import { useState } from 'react'
import { expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { show } from '../../issues/pickers/pickers.test-support.tsx'
import { EditScheduleTriggerDialog } from './edit-schedule-trigger-dialog.tsx'
import { ScheduleEditor } from './schedule-editor.tsx'

const HOUR_MS = 3_600_000
/** Simulates the server's preview, which rejects the hour 24. */
const cronPreview = ({ expr }: { expr: string }) =>
  Promise.resolve(
    expr.includes(' 24 ')
      ? { valid: false, error: 'There is no hour 24.', next_runs: [] }
      : { valid: true, error: null, next_runs: [new Date(Date.now() + 25 * HOUR_MS + 5.5 * 60_000).toISOString()] },
  )

/**
 * Both mocks are shared by the tests, so edit() clears them before it renders.
 */
const edited = vi.fn<(cron: string) => void>()
const validity = vi.fn<(isValid: boolean) => void>()

async function edit(start: Partial<ScheduleConfig> = {}) {
  edited.mockClear()
  validity.mockClear()
  function Host() {
    const [value, setValue] = useState<ScheduleConfig>({ ...getDefaultScheduleConfig('Asia/Tokyo'), ...start })
    return (
      <ScheduleEditor
        value={value}
        wsId="w"
        onValidityChange={validity}
        onChange={(next) => {
          // Records the cron text with its zone prefix, which the cron box shows separately.
          edited(toCron(next))
          setValue(next)
        }}
      />
    )
  }
  await show(<Host />, { server: { cronPreview } })
}

const cronBox = () => page.getByRole('textbox', { name: 'Cron expression' })
const typeCron = async (text: string) => {
  await cronBox().fill(text)
  await userEvent.keyboard('{Enter}')
}

it('builds every 2 hours from 09:30 to 17:30 on weekdays with its controls', async () => {
  await edit()
  await page.getByRole('button', { name: 'Repeating' }).click()
  await page.getByRole('textbox', { name: 'Interval' }).fill('2')
  await page.getByLabelText('First start, hour').click()
  await userEvent.keyboard('0930')
  await page.getByLabelText('Last start, hour').click()
  // Only the hour is typed, yet the end becomes 17:30, because both ends of an hourly window share
  // the minute.
  await userEvent.keyboard('17')
  await page.getByRole('button', { name: 'Weekly' }).click()
  await expect.element(cronBox()).toHaveValue('30 9-17/2 * * 1-5')
  await expect.element(page.getByText('Every 2 hours · from 09:30 to 17:30 · Monday to Friday')).toBeVisible()
  // The simulated run is 25 hours and 5.5 minutes away; the spare minutes keep the countdown at 1
  // d 1 h while the test runs.
  await expect.element(page.getByText(/in 1 d 1 h/)).toBeVisible()
  expect(edited).toHaveBeenLastCalledWith('TZ=Asia/Tokyo 30 9-17/2 * * 1-5')
})

it('gives a pushed end back, and wraps its numbers', async () => {
  await edit({
    time: { kind: 'every', unit: 'hours', interval: 23, minute: 0, window: { from: '09:00', to: '17:00' } },
  })
  const start = page.getByLabelText('First start, hour')
  await start.click()
  // A start at 19 lies after the end at 17 and pushes it to 19.
  await userEvent.keyboard('19')
  await expect.element(cronBox()).toHaveValue('0 19-19/23 * * *')
  await start.click()
  // Moving the start back before 17 restores the end that was set, rather than keeping 19.
  await userEvent.keyboard('10')
  await expect.element(cronBox()).toHaveValue('0 10-17/23 * * *')
  const interval = page.getByRole('textbox', { name: 'Interval' })
  await interval.click()
  // One step above the maximum of 23 hours wraps to 1.
  await userEvent.keyboard('{ArrowUp}')
  await expect.element(interval).toHaveValue('1')
  // A typed 24 is out of range and isn't committed; leaving the field clamps it to 23.
  await interval.fill('24')
  await userEvent.tab()
  await expect.element(interval).toHaveValue('23')
})

it('keeps an expression that its controls cannot show, and takes a typed zone over', async () => {
  await edit()
  // The list 9,17 has no counterpart in the controls, so they are disabled and the text is kept as
  // it is.
  await typeCron('0 9,17 * * *')
  await expect.element(page.getByRole('button', { name: 'Weekly' })).toBeDisabled()
  expect(edited).toHaveBeenLastCalledWith('TZ=Asia/Tokyo 0 9,17 * * *')
  // The prefix stays in the text until the preview accepts it; then the zone moves to the picker
  // and the controls work again.
  await typeCron('TZ=Europe/Berlin 5 8 * * *')
  await expect.element(cronBox()).toHaveValue('5 8 * * *')
  await expect.element(page.getByRole('button', { name: /^Time zone: Berlin/ })).toBeVisible()
  await expect.element(page.getByRole('button', { name: 'Weekly' })).toBeEnabled()

  // The simulated server refuses hour 24, which must reach both the alert and the host.
  await typeCron('0 24 * * *')
  await expect.element(page.getByRole('alert')).toHaveTextContent('There is no hour 24.')
  expect(validity).toHaveBeenLastCalledWith(false)
})

/**
 * The zone in the expression differs from the timezone field, and the dialog is expected to show
 * Tokyo, the one in the expression.
 */
const trigger = {
  id: 't',
  kind: 'schedule',
  label: 'Mornings',
  enabled: true,
  cron_expression: 'TZ=Asia/Tokyo 0 9 * * *',
  timezone: 'UTC',
} as AutopilotTrigger

it('saves only what was changed, and nothing that the server refuses', async () => {
  const updateAutopilotTrigger = vi.fn<(...args: unknown[]) => Promise<void>>(() => Promise.resolve())
  const onOpenChange = vi.fn<(open: boolean) => void>()
  await show(<EditScheduleTriggerDialog open autopilotId="a" trigger={trigger} onOpenChange={onOpenChange} />, {
    server: { cronPreview, updateAutopilotTrigger },
  })
  const save = page.getByRole('button', { name: 'Save' })
  await expect.element(page.getByRole('button', { name: /^Time zone: Tokyo/ })).toBeVisible()
  await expect.element(save).toBeDisabled()
  await typeCron('0 24 * * *')
  await expect.element(page.getByRole('alert')).toBeVisible()
  await expect.element(save).toBeDisabled()
  // Returns to the saved expression, so that the update must contain the name alone. The single
  // space typed as a name is saved as an empty label.
  await typeCron('0 9 * * *')
  await page.getByRole('textbox', { name: 'Name' }).fill(' ')
  await save.click()
  await expect.poll(() => onOpenChange.mock.calls).toEqual([[false]])
  expect(updateAutopilotTrigger.mock.calls).toEqual([['a', 't', { label: '' }]])
})

it('saves a typed expression at the first click, also after one that was refused', async () => {
  const updateAutopilotTrigger = vi.fn<(...args: unknown[]) => Promise<void>>(() => Promise.resolve())
  await show(<EditScheduleTriggerDialog open autopilotId="a" trigger={trigger} onOpenChange={() => {}} />, {
    server: { cronPreview, updateAutopilotTrigger },
  })
  await userEvent.tripleClick(cronBox())
  await userEvent.keyboard('0 24 * * 1-5')
  const save = page.getByRole('button', { name: 'Save' })
  await expect.element(save).toBeDisabled()
  await userEvent.tripleClick(cronBox())
  // Without Enter, the expression is applied as soon as it has five fields, so the save button is
  // enabled before the click takes the focus away.
  await userEvent.keyboard('0 10 * * 1-5')
  await save.click()
  await expect.poll(() => updateAutopilotTrigger.mock.calls).toHaveLength(1)
  expect(updateAutopilotTrigger.mock.lastCall?.[2]).toMatchObject({ cron_expression: 'TZ=Asia/Tokyo 0 10 * * 1-5' })
})

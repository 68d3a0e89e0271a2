/*
 * Renders the time zone picker with real zones and checks its search, selection and disabled
 * state. A small host keeps the chosen zone, so that the button shows the new choice.
 */
import { timezoneOptions } from '@quorvel/core/schedules/time-zones.ts'
import { useState } from 'react'
import { page, userEvent } from 'vitest/browser'
import { expect, it } from 'vitest'
import { InWindow } from '../../actors/actors.test-support.tsx'
import { render } from 'vitest-browser-react'
import { TimezonePicker } from './timezone-picker.tsx'

function ScheduleZone({ disabled }: { disabled?: boolean }) {
  const [zone, setZone] = useState('Asia/Tokyo')
  return (
    <InWindow>
      <TimezonePicker
        value={zone}
        onChange={setZone}
        options={timezoneOptions(zone)}
        disabled={disabled}
        ariaLabel="Time zone"
      />
    </InWindow>
  )
}

/**
 * Reads the rows as plain text, in which the city and the offset follow each other without a
 * space.
 */
const rows = () =>
  page
    .getByRole('option')
    .elements()
    .map(({ textContent }) => textContent)

it('finds a zone by its region, its city or its offset, and forgets the search', async () => {
  await render(<ScheduleZone />)
  await page.getByRole('button', { name: 'Time zone: Tokyo UTC+9' }).click()
  await expect.element(page.getByRole('option', { selected: true })).toHaveTextContent('TokyoUTC+9')
  await userEvent.keyboard('UTC+5:45')
  await expect.poll(rows).toEqual(['KathmanduUTC+5:45'])
  await userEvent.clear(page.getByRole('combobox'))
  // This matches the identifier Asia/Kolkata rather than the displayed city, and ignores case.
  await userEvent.keyboard('asia/kol')
  await expect.poll(rows).toEqual(['KolkataUTC+5:30'])
  await userEvent.keyboard('{Enter}')
  // The button's new name proves the choice; opening it again shows whether the search was
  // cleared.
  await page.getByRole('button', { name: 'Time zone: Kolkata UTC+5:30' }).click()
  await expect.element(page.getByRole('combobox')).toHaveValue('')
  await userEvent.keyboard('atlantis')
  await expect.element(page.getByRole('listbox')).toHaveTextContent('No matches')
})

it('does not open while it is disabled', async () => {
  await render(<ScheduleZone disabled />)
  await expect.element(page.getByRole('button')).toBeDisabled()
})

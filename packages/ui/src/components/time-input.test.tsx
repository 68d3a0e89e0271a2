import { useState } from 'react'
import { page, userEvent } from 'vitest/browser'
import { expect, it, vi } from 'vitest'
import { render } from 'vitest-browser-react'
import { TimeInput, type TimeInputProps } from './time-input.tsx'

function Field({ value: first, ...props }: Partial<TimeInputProps>) {
  const [value, setValue] = useState(first)
  return (
    <>
      {/* oxlint-disable-next-line jsx-a11y/no-autofocus -- part of what is tested */}
      <TimeInput hourLabel="Hour" minuteLabel="Minute" autoFocus {...props} value={value} onChange={setValue} />
      <output>{value}</output>
    </>
  )
}

it.each<Partial<TimeInputProps> & { keys: string; written: string; focus: string }>([
  { keys: '23', written: '23:30', focus: 'Minute' },
  { keys: '27', written: '23:30', focus: 'Minute' },
  { keys: '2345', written: '23:45', focus: 'Minute' },
  { keys: '9{ArrowRight}5', written: '09:05', focus: 'Minute' },
  { keys: '8:45', written: '08:45', focus: 'Minute' },
  { keys: '08:45', written: '08:45', focus: 'Minute' },
  { keys: '1.5', written: '01:05', focus: 'Minute' },
  { keys: '9 15', written: '09:15', focus: 'Minute' },
  { keys: '{ArrowRight}{ArrowUp}{ArrowLeft}{ArrowDown}', written: '07:31', focus: 'Hour' },
  { keys: '15', hourMin: 10, written: '15:30', focus: 'Minute' },
  { keys: '{Backspace}', hourMin: 10, hourClearTo: 23, written: '23:30', focus: 'Hour' },
  { keys: '09', hourOnly: true, written: '09:30', focus: 'Hour' },
  { keys: 'x', written: '08:30', focus: 'Hour' },
])('$keys writes $written', async ({ keys, written, focus, ...props }) => {
  await render(<Field value="08:30" {...props} />)
  await expect.element(page.getByLabelText('Hour')).toHaveFocus()
  await userEvent.keyboard(keys)
  await expect.element(page.getByRole('status')).toHaveTextContent(written)
  await expect.element(page.getByLabelText(focus)).toHaveFocus()
})

it('forgets the first digit after two seconds', async () => {
  await render(<Field value="08:30" />)
  await expect.element(page.getByLabelText('Hour')).toHaveFocus()
  vi.useFakeTimers()
  const hour = page.getByLabelText('Hour').element()
  const type = (key: string) =>
    hour.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }))
  type('1')
  vi.advanceTimersByTime(2000)
  type('2')
  vi.useRealTimers()
  await expect.element(page.getByRole('status')).toHaveTextContent('02:30')
})

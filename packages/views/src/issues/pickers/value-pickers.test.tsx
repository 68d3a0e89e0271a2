/*
 * Tests the pickers for priority, stage, start date and due date in a real browser, mostly by
 * keyboard. The callbacks are mocks and the props never change, so after each choice the picker
 * still shows its original value. The expected calls depend on this where a test opens the same
 * picker repeatedly.
 */
import '@quorvel/ui/styles.css'
import { addDaysDateOnly } from '@quorvel/core/lib/dates.ts'
import { page, userEvent } from 'vitest/browser'
import { expect, it, vi } from 'vitest'
import { DueDatePicker, StartDatePicker } from './issue-date-pickers.tsx'
import { show } from './pickers.test-support.tsx'
import { PriorityPicker } from './priority-picker.tsx'
import { maxSiblingStage, stageOptions } from './stage-options.ts'
import { StagePicker } from './stage-picker.tsx'

const optionOf = (name: string) => page.getByRole('option', { name })

// Starts from "High": the arrow moves to the next row, "Medium", while typed letters jump to the
// row whose name begins with them.
it.each([
  ['{ArrowDown}', 'medium'],
  ['urg', 'urgent'],
  ['low', 'low'],
])('changes a high priority by keyboard: %s selects %s', async (keys, priority) => {
  const onUpdate = vi.fn()
  await show(<PriorityPicker priority="high" onUpdate={onUpdate} />)
  await userEvent.tab()
  await userEvent.keyboard('{Enter}')
  // The keys that follow go to the focused row, so the test must wait until the list is open and
  // focus has arrived.
  await expect.element(optionOf('High')).toHaveFocus()
  await userEvent.keyboard(`${keys}{Enter}`)
  expect(onUpdate.mock.calls).toEqual([[{ priority }]])
  await expect.element(page.getByRole('listbox')).not.toBeInTheDocument()
})

// The top is the largest of stage, `maxStage` and 2, plus one. For null and 0 that is 2 + 1 = 3,
// for stage 3 it is 4, and for a `maxStage` of 7 it is 8.
it.each([
  [null, 0, 3],
  [2, 0, 3],
  [3, 0, 4],
  [null, 7, 8],
])('offers stages past %s and %i, up to %i', (stage, maxStage, top) => {
  expect(stageOptions(stage, maxStage)).toEqual(Array.from({ length: top }, (_, at) => at + 1))
})

it('puts an issue into a stage, and out of it', async () => {
  const onUpdate = vi.fn()
  // The siblings have no stage and stage 3, so the highest is 3 and "Stage 4" is the last row.
  await show(<StagePicker stage={1} maxStage={maxSiblingStage([{ stage: null }, { stage: 3 }])} onUpdate={onUpdate} />)
  for (const name of ['Stage 4', 'No stage']) {
    // The trigger still reads "Stage 1" in the second round because the mock doesn't change the
    // prop.
    await page.getByRole('button', { name: 'Stage 1' }).click()
    await optionOf(name).click()
  }
  expect(onUpdate.mock.calls).toEqual([[{ stage: 4 }], [{ stage: null }]])
})

it('opens and closes by itself for a caller who only wants to be told', async () => {
  const onOpenChange = vi.fn()
  await show(<PriorityPicker priority="high" onUpdate={() => {}} onOpenChange={onOpenChange} />)
  await page.getByRole('button').click()
  await optionOf('Low').click()
  await expect.element(page.getByRole('listbox')).not.toBeInTheDocument()
  // One call for opening and one for closing, although `open` was never passed.
  expect(onOpenChange.mock.calls).toEqual([[true], [false]])
})

// Enter on the focused current day only closes the calendar, whereas a click on that day clears
// the date. Each opening starts at March 10 again, so one step to the right gives March 11.
it('confirms and moves a due date by keyboard, and clears it', async () => {
  const onUpdate = vi.fn()
  await show(<DueDatePicker dueDate="2027-03-10" onUpdate={onUpdate} />)
  await userEvent.tab()
  await userEvent.keyboard('{Enter}')
  // Wait until the calendar has loaded, which happens on first use.
  await vi.waitUntil(() => document.activeElement?.textContent === '10')
  await userEvent.keyboard('{Enter}')
  await expect.element(optionOf('No due date')).not.toBeInTheDocument()
  expect(onUpdate).not.toHaveBeenCalled()
  await userEvent.keyboard('{Enter}')
  await vi.waitUntil(() => document.activeElement?.textContent === '10')
  await userEvent.keyboard('{ArrowRight}{Enter}')
  await page.getByRole('button', { name: 'Mar 10' }).click()
  await optionOf('No due date').click()
  // A click on the current day also clears it.
  await page.getByRole('button', { name: 'Mar 10' }).click()
  await page.getByRole('button', { name: 'March 10th, 2027' }).click()
  expect(onUpdate.mock.calls).toEqual([[{ due_date: '2027-03-11' }], [{ due_date: null }], [{ due_date: null }]])
})

// The space inside "15 apr" and the Enter after it belong to the typed words: the calendar stays
// open and nothing is chosen. After an arrow key, a space selects the focused day, here March 11.
it('chooses no day for words that are typed into the calendar, but still for a space alone', async () => {
  const onUpdate = vi.fn()
  await show(<DueDatePicker dueDate="2027-03-10" onUpdate={onUpdate} />)
  await page.getByRole('button', { name: 'Mar 10' }).click()
  await vi.waitUntil(() => document.activeElement?.textContent === '10')
  await userEvent.keyboard('15 apr{Enter}')
  await expect.element(optionOf('No due date')).toBeVisible()
  expect(onUpdate).not.toHaveBeenCalled()
  await userEvent.keyboard('{ArrowRight} ')
  expect(onUpdate.mock.calls).toEqual([[{ due_date: '2027-03-11' }]])
})

// Null is a value, "no date", and selects the row. Undefined means that there is no common value,
// so the row isn't selected.
it.each([
  ['no issue has a date', null, 'true'],
  ['the dates of several issues differ', undefined, 'false'],
])('marks “No due date” as the current value: %s', async (_when, dueDate, isSelected) => {
  await show(<DueDatePicker dueDate={dueDate} onUpdate={() => {}} />)
  await page.getByRole('button').click()
  await expect.element(optionOf('No due date')).toHaveAttribute('aria-selected', isSelected)
})

// The days are computed relative to today, so the cases hold whenever the test runs. A due date of
// today isn't over yet, and text that is no date gives no warning.
it.each([
  ['yesterday', addDaysDateOnly(-1), true],
  ['today', addDaysDateOnly(0), false],
  ['no day', 'soon', false],
])('warns of a due date that is over, never of a start: %s', async (_when, day, isOverdue) => {
  const { container } = await show(
    <>
      <StartDatePicker startDate={day} onUpdate={() => {}} />
      <DueDatePicker dueDate={day} onUpdate={() => {}} />
    </>,
  )
  // Both pickers are closed, so the only buttons are the two triggers, in the order start date,
  // due date.
  const warned = [...container.querySelectorAll('button')].map(
    (button) => button.querySelector('.text-destructive') !== null,
  )
  expect(warned).toEqual([false, isOverdue])
})

// Stage 14 gives fifteen stages plus "No stage", so the current row is the fifteenth of sixteen.
// It must be focused and also scrolled into view, at least nine tenths of it.
it('shows the current value also if it is far down in the list', async () => {
  await show(<StagePicker stage={14} onUpdate={() => {}} />)
  await page.getByRole('button').click()
  const current = page.getByRole('option', { selected: true })
  await expect.element(current).toHaveFocus()
  await expect.element(current).toBeInViewport({ ratio: 0.9 })
})

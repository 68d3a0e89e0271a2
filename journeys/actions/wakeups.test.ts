/*
 * Exercises the wakeups of an issue through its page, one server route per step. The steps share
 * that page and run in order: the time-based wakeup opened to be turned off is still open when it
 * is turned on again and triggered. Some waits check the visible result; the steps that flip the
 * switch end with the click itself.
 */
import { describe } from 'vitest'
import {
  button,
  choose,
  confirm,
  dialog,
  gone,
  key,
  page,
  pick,
  press,
  says,
  shown,
  startAt,
  step,
  turn,
  type,
} from '../support/steps.ts'

describe('wakeups of an issue', () => {
  startAt('issues/LRK-479')

  // A function rather than a constant, though the query is the same before and after: the step
  // clicks the button it finds and later expects that button to be gone.
  const ended = () => button(/^New comment Wakes Pico/)
  step('deletes an ended one', 'DELETE /api/issues/:id/wakeups/:wakeupId', async () => {
    await press('1 ended')
    await ended().click()
    // Two confirmations follow one another: the button in the dialog, then the question that it
    // raises.
    await press('Delete', dialog())
    await confirm('Delete')
    await gone(ended())
  })
  step('changes the instruction', 'PATCH /api/issues/:id/wakeups/:wakeupId', async () => {
    await press(/^Time: .*Wakes Pico/)
    await press('Edit instruction')
    // Moves the cursor to the end of the existing text, so that the typed words are appended. The
    // leading space separates them from the last word.
    await key('Control+End')
    await type(' Twice.')
    await press('Save', dialog())
    await gone(dialog())
  })
  step('turns it off', 'POST /api/issues/:id/wakeups/:wakeupId/disable', async () => {
    await press(/^Time: .*Wakes Pico/)
    await turn('Wakeup of Pico')
  })
  // Needs the wakeup that the previous step opened; it flips the same switch back.
  step('turns it on again', 'POST /api/issues/:id/wakeups/:wakeupId/enable', () => turn('Wakeup of Pico'))
  step('wakes the agent now', 'POST /api/issues/:id/wakeups/:wakeupId/trigger', async () => {
    await press('Wake now')
    await says('Pico is on it')
  })
  step('creates one', 'POST /api/issues/:id/wakeups', async () => {
    await press('Add wakeup')
    await press('Choose when')
    await choose(/^A reply comes/)
    await press('Choose an agent')
    await pick(/Atlas/)
    await page.getByRole('textbox', { name: 'Instruction' }).click()
    await type('Read the reply and sum it up.')
    await press('Create wakeup')
    await shown(button(/^New comment Wakes Atlas/))
  })
})

describe('the built-in wakeup of an issue', () => {
  startAt('issues/LRK-482')
  step('turns it off', 'PUT /api/issues/:id/system-wakeups/:rule', async () => {
    await press('Then wakes Fern')
    await turn('Built-in wakeup')
  })
})

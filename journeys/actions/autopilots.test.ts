/*
 * Follows one autopilot from pausing to deletion, then switches off a built-in wakeup and changes
 * a squad. The steps of the first group share the page of "Phones at night" and leave it only for
 * the deletion, which starts again from the list.
 */
import { describe } from 'vitest'
import {
  button,
  choose,
  confirm,
  gone,
  main,
  open,
  page,
  pick,
  press,
  pressOn,
  shown,
  startAt,
  step,
  turn,
  type,
} from '../support/steps.ts'

/**
 * Matches the start of the row's name, because the text of further cells may follow. The name goes
 * into the pattern as it is, so characters such as brackets or dots would need escaping.
 */
const row = (name: string) => main().getByRole('row', { name: new RegExp(`^${name}`) })

describe('an autopilot', () => {
  startAt('autopilots')
  // The switch is named after what it will do, so its name changes with each click. Seeing "Pause
  // autopilot" again proves that the autopilot is active, as the next step needs.
  step('pauses and resumes it', 'PATCH /api/autopilots/:id', async () => {
    await row('Phones at night').getByText('Phones at night').first().click()
    await page.getByRole('switch', { name: 'Pause autopilot' }).click()
    await page.getByRole('switch', { name: 'Resume autopilot' }).click()
    await shown(page.getByRole('switch', { name: 'Pause autopilot' }))
  })
  step('runs it', 'POST /api/autopilots/:id/trigger', async () => {
    await press('Run now')
    await shown(main().getByRole('button', { name: 'Stop run' }))
  })

  const access = () => page.getByRole('group', { name: 'Access' })
  step('lets a colleague change it', 'PUT /api/autopilots/:id/collaborators/:userId', async () => {
    await press('Edit', main())
    await press('Add member', access())
    await type('tom')
    await pick('Tomás Aguirre')
    await shown(access().getByText('Tomás Aguirre'))
  })
  // Uses the form that the previous step opened with "Edit", and closes it with "Cancel" so that
  // the next step finds the ordinary page.
  step('no longer lets the colleague', 'DELETE /api/autopilots/:id/collaborators/:userId', async () => {
    await press('Remove access', access())
    await gone(access().getByText('Tomás Aguirre'))
    await press('Cancel')
  })
  step('deletes its trigger', 'DELETE /api/autopilots/:id/triggers/:triggerId', async () => {
    await press('Delete trigger', main())
    await confirm('Delete trigger')
    await gone(button('Delete trigger', main()))
  })
  step('deletes it', 'DELETE /api/autopilots/:id', async () => {
    await open('autopilots')
    await pressOn(row('Phones at night'), 'Autopilot actions')
    await choose('Delete')
    await confirm('Delete')
    await gone(row('Phones at night'))
  })
})

describe('wakeups of all issues', () => {
  startAt('autopilots')
  step('turns a built-in one off', 'PUT /api/system-wakeups/:rule', async () => {
    await page.getByRole('link', { name: /^Wakeups/ }).click()
    await turn('On by default')
  })
})

describe('a squad', () => {
  startAt('squads')
  step('removes a member', 'DELETE /api/squads/:id/members/:memberId', async () => {
    await row('Sync crew').click()
    await press('More actions for Tomás Aguirre')
    await choose('Remove from squad')
    await gone(main().getByText('Tomás Aguirre'))
  })
  step('lets its leader pass on the work', 'PATCH /api/squads/:id', async () => {
    const choice = main().getByRole('radio', { name: /^Through the leader/ })
    await choice.click()
    // Both locators must match the same element, so this waits until the clicked radio itself is
    // checked, not just any other on the page.
    await shown(choice.and(page.locator('[aria-checked=true]')))
  })
})

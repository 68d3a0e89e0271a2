/*
 * Walks one browser page through the skill actions, where a step pairs a title and a server route
 * with the clicks that should reach that route. Steps within a group lean on each other: the skill
 * that one step deletes is imported again by the next, and the dialog that one step fills is
 * submitted by the following one. Running a later step alone would therefore start from the wrong
 * state.
 */
import { describe } from 'vitest'
import {
  choose,
  dialog,
  gone,
  key,
  main,
  page,
  pick,
  press,
  pressOn,
  says,
  shown,
  startAt,
  step,
  type,
} from '../support/steps.ts'

/**
 * The pattern is anchored at the start, so a row matches when its accessible name begins with the
 * skill's name and not when it mentions the name further on. The name goes into the pattern
 * unescaped, which works for letters and hyphens.
 */
const row = (name: string) => main().getByRole('row', { name: new RegExp(`^${name}`) })
const chooseFor = async (skill: string, action: string) => {
  await pressOn(row(skill), 'Skill actions')
  await choose(action)
}
const create = async (way: RegExp) => {
  await press('New skill', main())
  await choose(way)
}

describe('skills from an address', () => {
  startAt('skills')
  step('updates one', 'POST /api/skills/:id/refresh', async () => {
    await chooseFor('field-notes', 'Update from source')
    await press('Update')
    await shown(row('field-notes').getByText('just now'))
  })
  step('deletes one', 'DELETE /api/skills/:id', async () => {
    await chooseFor('accessible-forms', 'Delete')
    // The search is limited to the dialog because the menu entry chosen just before has the same
    // label.
    await press('Delete', dialog())
    await gone(row('accessible-forms'))
  })
  step('imports it again', 'POST /api/skills/import-url', async () => {
    await create(/^Import from an address/)
    await type('https://skill-directory.example/larkfield/skills/accessible-forms')
    await key('Enter')
    await shown(main().getByRole('heading', { name: 'accessible-forms' }))
  })
})

describe('skills from a machine', () => {
  startAt('skills')
  step('looks for them', 'POST /api/runtimes/:id/local-skills', async () => {
    await create(/^Import from a machine/)
    await dialog()
      .getByRole('checkbox', { name: /^battery-report/ })
      .click()
  })
  step('imports one', 'POST /api/runtimes/:id/local-skill-imports', async () => {
    // The dialog and the ticked checkbox are those that the previous step left behind.
    await press('Import')
    await press('Done')
    await says('battery-report')
  })
})

describe('a skill’s labels', () => {
  startAt('skills')
  const labels = () => main().getByRole('group', { name: 'Labels' })
  const writing = (selected: boolean) => page.getByRole('option', { name: 'writing', selected })
  step('adds one', 'POST /api/skills/:id/labels', async () => {
    await row('plain-words').click()
    await press('Labels', labels())
    await pick('writing')
    await shown(writing(true))
  })
  step('removes it', 'DELETE /api/skills/:id/labels/:labelId', async () => {
    // The list of labels is still open from the step before, so picking the same option a second
    // time takes the label off again.
    await pick('writing')
    await shown(writing(false))
  })
})

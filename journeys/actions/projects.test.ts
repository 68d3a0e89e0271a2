import { describe } from 'vitest'
import {
  button,
  choose,
  confirm,
  dialog,
  dragBelow,
  gone,
  key,
  main,
  open,
  page,
  pick,
  press,
  pressOn,
  says,
  shown,
  startAt,
  step,
  write,
} from '../support/steps.ts'

const openProject = async (name: string) => {
  await open('projects')
  await main().getByText(name, { exact: true }).first().click()
}

describe('a private project', () => {
  step('adds a member', 'POST /api/projects/:id/members', async () => {
    await openProject('Pricing for next year')
    await press('Access: Private')
    await press('Add member')
    await pick(/^Ana Duarte/)
    await shown(button('Remove Ana Duarte'))
  })
  step('removes the member', 'DELETE /api/projects/:id/members/:userId', async () => {
    await press('Remove Ana Duarte')
    await gone(button('Remove Ana Duarte'))
  })
  step('joins one as an owner', 'POST /api/projects/:id/join', async () => {
    await key('Escape')
    await open('settings?tab=workspace')
    await press('Join')
    await confirm('Join project')
    await says('You joined “Office move”')
  })
})

describe('the workflow of a project', () => {
  step('switches to another one', 'POST /api/projects/:id/workflow', async () => {
    await openProject('Billing')
    await press('Default', main().getByRole('group', { name: 'Workflow' }))
    await press('Switch workflow')
    await choose(/^App release/)
    await press(/^Switch and move/)
    await shown(page.getByRole('heading', { name: 'Workflow “App release”' }))
  })
  step('hands the issues of a column to a member', 'PUT /api/issue-workflows/:id/handoffs/:status', async () => {
    await press(/^To do/, dialog())
    await page.getByRole('radio', { name: /^Hand to a member/ }).click()
    await press('Choose a member')
    await pick('Ana Duarte')
    await press('Save', dialog())
    await says('Handoff saved')
    await key('Escape')
  })
})

describe('the list of projects', () => {
  startAt('projects')

  const row = (name: string) => main().getByRole('row', { name: new RegExp(`^${name}`) })
  step('archives one', 'POST /api/projects/:id/archive', async () => {
    await pressOn(row('Billing'), 'Project actions')
    await choose('Archive')
    await press('Archive', dialog())
    await gone(row('Billing'))
  })
  step('takes that back', 'POST /api/projects/:id/restore', async () => {
    await press('Undo')
    await shown(row('Billing'))
  })
  step('deletes one', 'DELETE /api/projects/:id', async () => {
    await pressOn(row('Billing'), 'Project actions')
    await choose(/^Delete/)
    await press('Delete', dialog())
    await gone(row('Billing'))
  })
})

describe('workflows', () => {
  startAt('settings?tab=workflows')

  step('creates one from a template', 'POST /api/issue-workflows', async () => {
    await press('New workflow')
    await choose(/^Writing/)
    await press(/^Drafting/, main())
    await page.getByRole('radio', { name: /^Hand to an agent/ }).click()
    await press('Choose an agent or squad')
    await pick(/Iris/)
    await press('Save', main())
    await says('Workflow created')
  })
  step('looks at what the agent is told', 'POST /api/issue-workflows/:id/brief-preview', async () => {
    await press(/^Drafting/, main())
    await press('Preview what the agent is told')
    await shown(dialog().getByText('This issue has reached “Drafting”'))
    await key('Escape')
  })
  step('changes its name', 'PATCH /api/issue-workflows/:id', async () => {
    await write('Name', 'Slow ')
    await press('Save', main())
    await shown(main().getByRole('heading', { name: /Slow/ }))
  })
  step('deletes it', 'DELETE /api/issue-workflows/:id', async () => {
    await press('More actions', main())
    await choose('Delete workflow…')
    await confirm('Delete workflow')
    await shown(button('New workflow'))
    await gone(main().getByRole('link', { name: 'Writing' }))
  })
  step('moves a status', 'PATCH /api/issue-statuses/reorder', async () => {
    const started = main().getByRole('region', { name: 'Started', exact: true })
    await dragBelow(button('Move In progress'), started.getByRole('listitem').filter({ hasText: 'In review' }))
    await shown(started.locator('li:first-child', { hasText: 'In review' }))
  })
})

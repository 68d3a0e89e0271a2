import type { Locator } from 'playwright'
import { describe } from 'vitest'
import {
  button,
  choose,
  confirm,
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

describe('an issue', () => {
  startAt('issues/LRK-482')

  const thumb = () => button(/👍/, main())
  step('reacts to it', 'POST /api/issues/:id/reactions', async () => {
    await page.getByRole('textbox', { name: 'Description' }).hover()
    await press('Add reaction', main())
    await press('👍')
    await shown(thumb())
  })
  step('takes the reaction back', 'DELETE /api/issues/:id/reactions', async () => {
    await thumb().click()
    await gone(thumb())
  })

  const jonas = (selected: boolean) => page.getByRole('option', { name: 'Jonas Keller', selected })
  step('subscribes a colleague', 'POST /api/issues/:id/subscribers', async () => {
    await press('Change subscribers')
    await pick('Jonas Keller')
    await shown(jonas(true))
  })
  step('unsubscribes the colleague', 'DELETE /api/issues/:id/subscribers', async () => {
    await pick('Jonas Keller')
    await shown(jonas(false))
  })
  step('unsubscribes from it and its sub-issues', 'DELETE /api/issues/:id/subtree-subscribers', async () => {
    await press('Unsubscribe from this issue and its sub-issues')
    await says('Unsubscribed from the issue and its sub-issues')
    await key('Escape')
  })

  const field = (name: string): Locator => main().getByRole('group', { name, exact: true })
  step('removes a label', 'DELETE /api/issues/:id/labels/:labelId', async () => {
    await pressOn(field('Labels'), 'Remove the label “sync”')
    await gone(button('Remove the label “sync”'))
  })
  step('adds a label', 'POST /api/issues/:id/labels', async () => {
    await press(/^bug/, field('Labels'))
    await pick('performance')
    await key('Escape')
    await shown(field('Labels').getByText('performance'))
  })
  step('sets a property', 'PUT /api/issues/:id/properties/:propertyId', async () => {
    await press('Days', field('Effort'))
    await pick('Weeks')
    await shown(button('Weeks', field('Effort')))
  })
  step('clears the property', 'DELETE /api/issues/:id/properties/:propertyId', async () => {
    await press('Weeks', field('Effort'))
    await pick('None')
    await shown(button('Empty', field('Effort')))
  })
})

describe('pull requests', () => {
  startAt('issues/LRK-476')

  const request = () => page.getByRole('link', { name: /^Load tiles twice/ })
  step('unlinks one', 'DELETE /api/issues/:id/pull-requests/:pullRequestId', async () => {
    await request().hover()
    await press('More actions for #1289')
    await choose('Unlink from issue')
    await gone(request())
  })
  step('links it again', 'POST /api/issues/:id/pull-requests', async () => {
    await press('Link pull request')
    await type('https://code.larkfield.example/larkfield/app/pull/1289')
    await key('Enter')
    await gone(dialog())
    await press(/^Show \d+ more/, page.locator('[data-issue-sidebar-section=pull_requests]'))
    await shown(request())
  })
  step('keeps the issue’s status on merge', 'PUT /api/issues/:id/pr-auto-complete', async () => {
    await press('Pull request options')
    await choose('Keep status on merge')
    await says('Merging keeps this issue’s status')
  })
})

describe('several issues', () => {
  startAt('issues')

  step('changes their priority', 'POST /api/issues/batch-update', async () => {
    await press('Display options')
    await press('List', dialog())
    await key('Escape')
    const rows = page.locator('[data-slot=issue-list-row]')
    for (const row of [rows.nth(0), rows.nth(1)]) {
      await row.hover()
      await row.getByRole('checkbox').click()
    }
    await press('Priority', main())
    await pick('High')
    await says('2 issues changed')
  })
  step('deletes them', 'POST /api/issues/batch-delete', async () => {
    await main().getByRole('button', { name: 'More actions' }).last().click()
    await choose(/^Delete 2 issues/)
    await confirm('Delete')
    await says('2 issues deleted')
  })
})

import type { Locator } from 'playwright'
import { describe } from 'vitest'
import {
  button,
  choose,
  confirm,
  dialog,
  dragBelow,
  gone,
  key,
  page,
  press,
  pressOn,
  says,
  shown,
  sidebar,
  startAt,
  step,
  type,
} from '../support/steps.ts'

describe('the inbox', () => {
  startAt('issues')

  const row = () => page.getByRole('region', { name: 'Inbox' }).getByRole('listitem').filter({ hasText: 'Map tiles' })
  const tab = (name: string | RegExp) => page.getByRole('tab', { name })
  const act = async (name: string) => {
    await press('Inbox actions')
    await choose(name)
  }
  const undo = async () => {
    await press('Undo')
    await shown(row())
  }
  step('snoozes a notification', 'POST /api/inbox/:id/snooze', async () => {
    await pressOn(row(), 'Snooze')
    await choose(/^3 hours/)
    await gone(row())
  })
  step('brings it back', 'POST /api/inbox/:id/unsnooze', async () => {
    await tab(/^Snoozed/).click()
    await pressOn(row(), 'Bring back now')
    await tab(/^Inbox/).click()
    await shown(row())
  })
  step('marks all as read', 'POST /api/inbox/read-all', async () => {
    await act('Mark all as read')
    await gone(tab(/^Inbox \d/))
  })
  step('marks one as unread', 'POST /api/inbox/:id/unread', async () => {
    await row().click({ button: 'right' })
    await choose('Mark as unread')
    await shown(tab('Inbox 1'))
  })
  step('archives what is finished', 'POST /api/inbox/archive-completed', async () => {
    await act('Archive finished issues')
    await undo()
  })
  step('archives what is read', 'POST /api/inbox/archive-all-read', async () => {
    await act('Archive read')
    await undo()
  })
  step('archives everything', 'POST /api/inbox/archive-all', async () => {
    await act('Archive all…')
    await confirm('Archive all')
    await gone(row())
  })
  step('takes that back', 'POST /api/inbox/unarchive', undo)
  step('deletes a notification', 'DELETE /api/inbox/:id', async () => {
    await row().click({ button: 'right' })
    await choose('Delete')
    await confirm('Delete')
    await gone(row())
  })
})

describe('pins', () => {
  startAt('issues')

  const pinned = () => sidebar().getByRole('region', { name: 'Pinned' })
  const pin = (name: string): Locator => pinned().getByRole('listitem').filter({ hasText: name })
  step('moves one down', 'PUT /api/pins/order', async () => {
    await dragBelow(pin('Route planner'), pin('Let dispatchers'))
    await shown(pinned().locator('li:nth-child(3)', { hasText: 'Route planner' }))
  })
  step('unpins an issue', 'DELETE /api/pins/:itemType/:itemId', async () => {
    await pressOn(pin('Route planner'), 'Unpin')
    await gone(pin('Route planner'))
  })
})

describe('folders of projects', () => {
  startAt('issues')

  const folder = (name = 'Someday') => button(name, sidebar())
  step('creates one', 'POST /api/project-folders', async () => {
    await press('New project', sidebar())
    await choose('New folder')
    await type('Someday')
    await key('Enter')
    await shown(folder())
  })
  step('renames it', 'PATCH /api/project-folders/:id', async () => {
    await folder().click({ button: 'right' })
    await choose('Rename…')
    await type('Later')
    await key('Enter')
    await shown(folder('Later'))
  })
  step('deletes it', 'DELETE /api/project-folders/:id', async () => {
    await folder('Later').click({ button: 'right' })
    await choose('Delete folder…')
    await confirm('Delete folder')
    await gone(folder('Later'))
  })
})

describe('views', () => {
  startAt('issues')

  step('deletes one', 'DELETE /api/issue-views/:id', async () => {
    await press('More actions for Release 5.0 blockers')
    await choose('Delete view')
    await confirm('Delete view')
    await gone(button('More actions for Release 5.0 blockers'))
  })
})

describe('feedback', () => {
  startAt('issues')
  step('sends some', 'POST /api/feedback', async () => {
    await press('Help')
    await choose('Send feedback')
    await shown(dialog().getByRole('textbox'))
    await type('I like the new board.')
    await press('Send', dialog())
    await says('Feedback sent')
  })
})

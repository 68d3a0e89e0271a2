/*
 * Covers the accounts through which agents reach apps, and the requests that agents make in an
 * issue before they act in an app. Both groups work in order on one page each, and they find their
 * targets by accessible name.
 */
import { describe } from 'vitest'
import { button, choose, confirm, dialog, gone, main, press, shown, startAt, step, type } from '../support/steps.ts'

describe('accounts of apps', () => {
  startAt('apps?tab=accounts')
  const ofTeam = () => main().getByRole('region', { name: 'Team accounts' })
  step('allows all actions through one', 'PUT /api/apps/:scope/:toolkitSlug/rules', async () => {
    await press('Allow all actions')
    await confirm('Allow all actions')
    await gone(main().getByText('Some actions through this account are blocked'))
  })
  step('declines a colleague’s request', 'DELETE /api/apps/team/:toolkitSlug/requests', async () => {
    await press('Decline', ofTeam())
    await gone(ofTeam().getByText('Harbour Signal'))
  })
  step('disconnects one', 'DELETE /api/apps/:scope/:accountId', async () => {
    await press('More actions for Amber Desk')
    await choose('Disconnect')
    await press('Disconnect', dialog())
    await shown(ofTeam().getByText('Not connected'))
  })
})

describe('what agents want to do in an app', () => {
  startAt('issues/LRK-473')
  // Finds an agent's request by the start of its name, such as "Otis wants". An agent may have
  // several in the issue, so the last one counts.
  const request = (agent: string) =>
    main()
      .getByRole('article', { name: new RegExp(`^${agent} wants`) })
      .last()
  step('approves it', 'POST /api/app-requests/:id/approve', async () => {
    await press('Approve', request('Otis'))
    await gone(button('Approve', main()))
  })
  step('declines it with a reason', 'POST /api/app-requests/:id/reject', async () => {
    // The first press opens the field for a reason and the second sends it. The text is typed
    // without a click, so the field must have the focus by then.
    await press('Decline', request('Atlas'))
    await type('Not this week')
    await press('Decline', request('Atlas'))
    // The request keeps its place until the pointer has left it.
    await shown(request('Atlas').getByText('Declined', { exact: true }))
  })
})

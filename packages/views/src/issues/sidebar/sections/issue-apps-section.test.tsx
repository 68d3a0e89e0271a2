/*
 * Checks in a browser how the apps section groups calls, by rendering it against a fake server
 * with four calls of one app through two accounts.
 */
import '@quorvel/ui/styles.css'
import { configStore } from '@quorvel/core/config/config-store.ts'
import { COMPOSIO_MCP_APPS_FLAG } from '@quorvel/core/config/feature-flags.ts'
import { afterEach, expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { show } from '../../pickers/pickers.test-support.tsx'
import { IssueAppsSection } from './issue-apps-section.tsx'

/**
 * The store is shared by the whole module, so the flag set in the test is undone afterwards.
 */
const before = configStore.getState()
afterEach(() => configStore.setState(before))

const call = (id: number, account_scope: string, tool_slug: string, outcome = 'ok') => ({
  id: String(id),
  account_scope,
  toolkit_slug: 'acme-crm',
  tool_slug,
  outcome,
})

it('sums up the calls of each app and account', async () => {
  configStore.setState({ featureFlags: { [COMPOSIO_MCP_APPS_FLAG]: true } })
  // Calls 1, 3 and 4 fall into the team group and call 2 into the personal one. Calls 1 and 3 use
  // the same tool, which gives "Add note ×2".
  const calls = [
    call(1, 'team', 'ACME_CRM_ADD_NOTE'),
    call(2, 'personal', 'SEND_FAX', 'pending'),
    call(3, 'team', 'ACME_CRM_ADD_NOTE', 'error'),
    call(4, 'team', 'ACME_CRM_FIND'),
  ]
  await show(<IssueAppsSection issueId="i" />, {
    server: {
      listIssueAppCalls: () => Promise.resolve({ calls }),
      listAppCatalog: () => Promise.resolve({ apps: [{ slug: 'acme-crm', name: 'Acme CRM' }] }),
    },
  })
  await expect.element(page.getByText('Acme CRM').first()).toBeVisible()
  // The total number of calls is in a span outside the paragraphs, so it is missing from these
  // texts.
  const texts = [...document.querySelectorAll('section p')].map((line) => line.textContent)
  expect(texts).toEqual([
    'Acme CRMTeam account',
    'Add note ×2, Find',
    '1 Failed',
    'Acme CRMPersonal account',
    'Send fax',
    '1 Waiting for approval',
  ])
  // Closes the section, because the header shows the count of 2 groups only while closed.
  await page.getByRole('button', { name: 'Apps' }).click()
  await expect.element(page.getByRole('button', { name: 'Apps 2' })).toBeVisible()
})

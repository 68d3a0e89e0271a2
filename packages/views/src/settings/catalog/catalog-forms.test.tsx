/*
 * Checks that renaming an entry doesn't undo what somebody else has changed while the form was
 * open. The API methods are mocks, so the request that is sent decides the result. In the table of
 * cases, the colleague's version reaches the cache before the form is saved. The last test saves
 * while the cache is still out of date.
 */
import '@quorvel/ui/styles.css'
import type { ApiClient } from '@quorvel/core/api/client.ts'
import { issueStatusKeys } from '@quorvel/core/issue-statuses/keys.ts'
import { labelKeys } from '@quorvel/core/labels/keys.ts'
import { propertyKeys } from '@quorvel/core/properties/keys.ts'
import { quickActionKeys } from '@quorvel/core/quick-actions/keys.ts'
import type { ReactNode } from 'react'
import { expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { show } from '../../issues/pickers/pickers.test-support.tsx'
import { QuickActionsTab } from '../../issues/quick-actions/quick-actions-tab.tsx'
import { LabelManager } from '../../labels/label-manager.tsx'
import { PropertiesTab } from '../../properties/properties-tab.tsx'
import { IssueStatusesTab } from '../../statuses/issue-statuses-tab.tsx'

/**
 * The base of all four kinds of entries. `rename` finds the menu by the name "Old", and the
 * requests are expected to carry the id "x", so a kind that overrides either of them needs other
 * checks.
 */
const entry = { id: 'x', name: 'Old', color: '#3b82f6', description: 'Theirs at first' }
const status = { ...entry, key: 'x', category: 'started' as const, is_system: false, position: 1, icon: '' }
const action = { ...entry, prompt: 'Do it', status: 'active', visibility: 'public', use_count: 0, updated_at: '' }
const property = { ...entry, type: 'select', config: { options: [{ id: 'days', name: 'Days', color: '#3b82f6' }] } }

interface Case {
  tab: ReactNode
  /**
   * Names of API methods. They become the keys of the mocked server, which lets one test body
   * serve all the tabs.
   */
  list: keyof ApiClient
  update: keyof ApiClient
  /**
   * Must match the query of the tab's list. Otherwise the refetch does nothing, and a case could
   * pass although the colleague's change has never arrived.
   */
  key: readonly unknown[]
  /** The server's list, with what a colleague has changed. */
  answer: (changes: object) => object
  theirs: object
  /** Unchanged fields that the request must contain, because the server clears fields that are missing. */
  sent?: object
}

/** Opens the form of the entry "Old" and changes the name to "Old and new", without saving. */
async function rename({ tab, key }: Pick<Case, 'tab' | 'key'>, server: object) {
  // `server` has to be complete before the tab is rendered, because the tab loads its list from
  // it.
  const { client } = await show(tab, { server })
  await client.refetchQueries({ queryKey: key })
  // The tabs name this button differently, but each name ends with that of the entry.
  await page.getByRole('button', { name: /^(Actions|More actions).* Old$/ }).click()
  await page.getByRole('menuitem', { name: /^Edit/ }).click()
  const name = page.getByRole('textbox', { name: 'Name', exact: true })
  await name.click()
  // End moves the cursor behind "Old", so the typed text is added to the name and doesn't split
  // it.
  await userEvent.keyboard('{End} and new')
  return { client, name }
}
const saveForm = () => page.getByRole('button', { name: /^Save/ }).click()

it.each<[string, Case]>([
  [
    'label',
    {
      tab: (
        <div data-tab-scroll-root="" className="h-screen overflow-y-auto">
          <LabelManager scope="issue" />
        </div>
      ),
      list: 'listLabels',
      update: 'updateLabel',
      key: labelKeys.all('acme'),
      answer: (changes) => ({ labels: [{ ...entry, ...changes }] }),
      theirs: { description: 'Theirs now', color: '#ef4444' },
    },
  ],
  [
    'status',
    {
      tab: <IssueStatusesTab />,
      list: 'listIssueStatuses',
      update: 'updateIssueStatus',
      key: issueStatusKeys.list('acme'),
      answer: (changes) => ({ statuses: [{ ...status, ...changes }], total: 1 }),
      theirs: { description: 'Theirs now', color: '#ef4444' },
    },
  ],
  [
    'quick action',
    {
      tab: <QuickActionsTab />,
      list: 'listQuickActions',
      update: 'updateQuickAction',
      key: quickActionKeys.all('acme'),
      answer: (changes) => ({ quick_actions: [{ ...action, ...changes }] }),
      theirs: { prompt: 'Do it well', assignee_type: 'squad', assignee_id: 'night' },
    },
  ],
  [
    'property',
    {
      tab: <PropertiesTab />,
      list: 'listProperties',
      update: 'updateProperty',
      key: propertyKeys.all('acme'),
      // `changes` replaces `config` as a whole, which is why the colleague's version below repeats
      // the existing option before the new one.
      answer: (changes) => ({ properties: [{ ...property, ...changes }] }),
      theirs: { config: { options: [...property.config.options, { id: 'months', name: 'Months', color: '#ef4444' }] } },
      sent: {
        description: 'Theirs at first',
        config: { options: [expect.objectContaining({ id: 'days' }), expect.objectContaining({ id: 'months' })] },
      },
    },
  ],
])('renaming a %s keeps what a colleague has changed meanwhile', async (_name, given) => {
  const { list, update, key, answer, theirs, sent } = given
  const load = vi.fn(async () => answer({}))
  // The response still has the old name. That doesn't matter, because only the arguments of the
  // call are checked.
  const save = vi.fn<(id: string, fields: object) => Promise<object>>(async () => entry)
  const { client, name } = await rename(given, { [list]: load, [update]: save })
  load.mockImplementation(async () => answer(theirs))
  // The form is open with a typed name while the colleague's version arrives. The next line makes
  // sure that the refetch hasn't reset the field.
  await client.refetchQueries({ queryKey: key })
  await expect.element(name).toHaveValue('Old and new')
  await saveForm()
  await vi.waitFor(() => expect(save).toHaveBeenCalled())
  // Compares all fields, so sending the old description or colour along with the name would fail.
  // For a label, a status and a quick action, just the name may be sent. A property also needs its
  // description and both options, "days" from the start and "months" from the colleague.
  expect(save.mock.calls[0]).toEqual(['x', { name: 'Old and new', ...sent }])
})

it('renaming a property keeps an option that another admin added while this window was offline', async () => {
  // `listProperties` reads this variable on each call, so assigning a new list below changes what
  // the server answers from then on.
  let options = property.config.options
  const listProperties = async () => ({ properties: [{ ...property, config: { options } }] })
  const updateProperty = vi.fn<ApiClient['updateProperty']>(async () => {})
  const { client } = await rename(
    { tab: <PropertiesTab />, key: propertyKeys.all('acme') },
    { listProperties, updateProperty },
  )
  options = [...options, { id: 'months', name: 'Months', color: '#ef4444' }]
  // As after each lost connection. The dialog is saved before the refetch has ended.
  await client.invalidateQueries({ refetchType: 'none' })
  // The cache still has only "days" at this point. The request can contain "months" only if saving
  // gets the current list from the server first.
  await saveForm()
  // Polls, because the update is sent some time after the press, and until then there is no last
  // call. `options` is the longer list here, so both options are expected.
  await expect
    .poll(() => updateProperty.mock.lastCall)
    .toMatchObject(['x', { name: 'Old and new', config: { options } }])
})

/*
 * Renders the settings blocks in a browser and checks what they show and how they react to mouse
 * and keyboard. `show` wraps a block in the window providers, around one query cache that all
 * tests here share. The read-only test fills that cache itself instead of answering a request. The
 * row is rendered without providers.
 */
import { workspaceKeys } from '@quorvel/core/workspace/keys.ts'
import { expect, it, vi } from 'vitest'
import { render } from 'vitest-browser-react'
import { page, userEvent } from 'vitest/browser'
import { stillNavigation } from '../../testing/still-navigation.ts'
import { testCache } from '../../testing/test-cache.ts'
import { WindowProviders } from '../../testing/window-providers.tsx'
import { SettingsPageFrame } from '../navigation/settings-page-frame.tsx'
import { SettingsRow } from './settings-row.tsx'
import { SettingsReadOnlyNotice } from './settings-read-only-notice.tsx'
import { SettingsSaveState } from './settings-save-state.tsx'
import { SettingsTab } from './settings-tab.tsx'
import { SettingsViewTabs } from './settings-view-tabs.tsx'

const client = testCache()
const show = (content: React.ReactNode) => (
  <WindowProviders client={client} navigation={stillNavigation()} slug="fen">
    {content}
  </WindowProviders>
)

it('puts title, scope and buttons of a tab into the header of the settings page', async () => {
  const tab = (isDetail: boolean) =>
    show(
      <SettingsPageFrame title="Labels" href="?tab=labels">
        <SettingsTab
          title={isDetail ? 'Bug' : 'Labels'}
          scope="device"
          actions={<button>New label</button>}
          breadcrumb={isDetail && <a href="?back">Back</a>}
        >
          Content
        </SettingsTab>
      </SettingsPageFrame>,
    )
  const { rerender } = await render(tab(false))
  const heading = page.getByRole('heading', { level: 2 })
  await expect.element(heading).toHaveTextContent(/^Labels$/)
  // A `header` has the banner role only outside elements such as `main` and `section`, so the
  // closest `header` around the title is accepted, too. `heading.element()` doesn't wait, which is
  // why the heading is awaited first.
  const header = page.getByRole('banner').or(page.elementLocator(heading.element().closest('header')!))
  await expect.element(header).toHaveTextContent('LabelsThis machineNew label')

  await rerender(tab(true))
  // In a detail view, the tab's title is added to the heading after the page's name, which has
  // become a link.
  await expect.element(heading).toHaveTextContent(/^LabelsBug$/)
  await expect.element(page.getByRole('link', { name: 'Labels' })).toBeVisible()
  // Inside the settings page, the breadcrumb only signals that a detail view is open. Its own
  // content isn't rendered.
  await expect.element(page.getByText('Back')).not.toBeInTheDocument()
  await rerender(tab(false))
  await expect.element(page.getByRole('link')).not.toBeInTheDocument()
})

it("a press on a row's label leads to its text field", async () => {
  await render(
    <SettingsRow label="About you">
      <textarea aria-label="About you" />
    </SettingsRow>,
  )
  // The row has no `label` element, so the focus comes from the row's own click handler. The text
  // area has the same name only as an attribute, which `getByText` doesn't match.
  await page.getByText('About you').click()
  await expect.element(page.getByLabelText('About you')).toHaveFocus()
})

it('names the first three managers to a member who can only read', async () => {
  // Ben is dropped for his role and the second entry for its empty name, before the list is cut to
  // three. That leaves Ana, Cleo, Dan and Eve, of whom Eve is one too many.
  const people = [
    ['Ana', 'owner'],
    ['', 'admin'],
    ['Ben', 'member'],
    ...['Cleo', 'Dan', 'Eve'].map((name) => [name, 'admin']),
  ]
  client.setQueryData(
    workspaceKeys.members('w1'),
    people.map(([name, role], index) => ({ user_id: String(index), name, role })),
  )
  await render(show(<SettingsReadOnlyNotice wsId="w1" />))
  await expect.element(page.getByRole('note')).toHaveTextContent('ask Ana, Cleo, Dan.')
  await render(show(<SettingsReadOnlyNotice wsId="" />))
  // The first notice is still on the page, so the last one is checked. No members are in the cache
  // for its workspace, which leads to the general text.
  await expect.element(page.getByRole('note').last()).toHaveTextContent('Only owners and admins')
})

it('reports a view also when it is chosen again, by mouse and by keyboard', async () => {
  const onChange = vi.fn()
  const items = [
    { value: 'issue', label: 'Issues', count: 0 },
    { value: 'skill', label: 'Skills' },
  ]
  await render(show(<SettingsViewTabs label="Labels" items={items} value="issue" onChange={onChange} />))
  const selected = page.getByRole('tab', { selected: true })
  // A count of 0 is shown, too. Only a missing count is left out.
  await expect.element(selected).toHaveTextContent('Issues0')
  await selected.click()
  // The arrow key moves the focus from the clicked tab to the next one without reporting it. Enter
  // then presses that tab, so there are two calls in all.
  await userEvent.keyboard('{ArrowRight}{Enter}')
  expect(onChange.mock.calls).toEqual([['issue'], ['skill']])
})

it('announces how a save stands, one line at a time', async () => {
  const line = (status: 'idle' | 'saving' | 'saved' | 'error') =>
    show(<SettingsSaveState status={status} savingLabel="Saving" savedLabel="Saved" errorLabel="Not saved" />)
  const { rerender } = await render(line('idle'))
  const state = page.getByRole('status')
  for (const [status, text] of [
    ['saving', 'Saving'],
    ['saved', 'Saved'],
    ['error', 'Not saved'],
    ['idle', ''],
  ] as const) {
    await rerender(line(status))
    // The pattern is anchored at both ends, so it fails while the previous line is still fading
    // out or if two lines are shown at once. The assertion retries until the fade has ended.
    await expect.element(state).toHaveTextContent(new RegExp(`^${text}$`))
  }
})

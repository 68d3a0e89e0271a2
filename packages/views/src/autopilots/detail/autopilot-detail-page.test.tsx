/*
 * Renders the autopilot page in a real browser against a fake server and checks what a person sees
 * and what is sent. `open` supplies a shared autopilot with its triggers and runs, and a test
 * overrides server functions or autopilot fields where its case differs. The cases cover the
 * display, missing write access, saves that overlap with other changes, failed requests, and how
 * long the edit dialog and its text live.
 */
import '@quorvel/ui/styles.css'
import { ApiError } from '@quorvel/core/api/api-error.ts'
import { AutopilotRunSchema, AutopilotSchema, AutopilotTriggerSchema } from '@quorvel/core/api/endpoints/autopilots.ts'
import { reportPendingText } from '@quorvel/core/drafts/pending-text.ts'
import { workspaceKeys } from '@quorvel/core/workspace/keys.ts'
import { Toaster } from '@quorvel/ui/testing/toaster.tsx'
import { useEffect, useState } from 'react'
import { beforeEach, expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { makeSquad } from '../../actors/actors.test-support.tsx'
import { show } from '../../issues/pickers/pickers.test-support.tsx'
import { NavigationProvider } from '../../navigation/navigation-context.tsx'
import { stillNavigation } from '../../testing/still-navigation.ts'
import AutopilotDetailScreen from '../screens/autopilot-detail.tsx'
import { AutopilotDetailPage } from './autopilot-detail-page.tsx'

// A fixed size keeps the number of rows that fit on screen the same wherever the tests run.
beforeEach(() => page.viewport(1280, 800))

/**
 * Both the next run and the start of the runs use this moment, which is why a test looks for "Next
 * Mar 5".
 */
const time = '2026-03-05T09:00:00Z'
/**
 * Parsed by the schema, which fills in what is left out. `can_write` is not given, and the tests
 * that press Edit rely on this counting as access.
 */
const autopilot = AutopilotSchema.parse({
  id: 'a',
  workspace_id: 'w',
  title: 'Report',
  status: 'active',
  assignee_id: 'fern',
  execution_mode: 'create_issue',
  created_by_id: 'mira',
  subscribers: [{ user_type: 'member', user_id: 'mira' }],
})
/**
 * One trigger for each case the rows must tell apart: an enabled schedule, a disabled webhook
 * whose address holds a secret, and a kind that is shown as no longer supported.
 */
const triggers = [
  {
    id: 's',
    kind: 'schedule',
    cron_expression: 'TZ=UTC 0 9 * * 1-5',
    timezone: 'UTC',
    enabled: true,
    next_run_at: time,
  },
  { id: 'w', kind: 'webhook', enabled: false, webhook_url: 'https://team.example/hooks/autopilots/secret' },
  { id: 'o', kind: 'api', enabled: true },
].map((one) => AutopilotTriggerSchema.parse(one))
/**
 * Covers a run that can still be stopped, a skipped one with a reason, and one that created an
 * issue. The source "moon" stands for a value the page has no text for.
 */
const runs = [
  { id: '1', status: 'running', task_id: 'task', source: 'webhook' },
  { id: '2', status: 'skipped', failure_reason: 'Busy.', source: 'schedule' },
  { id: '3', status: 'issue_created', issue_id: 'i', failure_reason: 'Odd.', source: 'moon' },
].map((one) => AutopilotRunSchema.parse({ autopilot_id: 'a', created_at: time, ...one }))

/**
 * Entries of `server` are spread last and so replace the defaults, while `fields` changes just the
 * autopilot.
 */
const open = (server: object = {}, fields: object = {}) =>
  show(
    <div className="h-screen">
      <AutopilotDetailPage autopilotId="a" />
      <Toaster />
    </div>,
    {
      server: {
        // `fields` is spread at each request, not once. A test that changes its object later
        // therefore gets the new values with the next refetch.
        getAutopilot: async () => ({ autopilot: { ...autopilot, ...fields }, triggers, collaborators: [] }),
        listAutopilotRuns: async () => runs,
        listAutopilotDeliveries: async () => ({ deliveries: [] }),
        ...server,
      },
    },
  )

it('tells in one line what an autopilot does, and how each run ended', async () => {
  await open()
  await expect.element(page.getByText('At 09:00 · Monday to Friday: A new issue for Fern')).toBeVisible()
  await expect.element(page.getByText('No longer supported')).toBeVisible()
  // Looks through the whole markup, so the address may not sit in an attribute or a hidden element
  // either.
  expect(document.body.innerHTML).not.toContain('hooks/autopilots/secret')
  // An unknown source appears as it was received instead of breaking the row, and the run is a
  // link because it has an issue.
  await expect.element(page.getByRole('link', { name: /Created an issue.*moon/ })).toBeVisible()
  // Skipped runs are folded away, so the reason is absent until their button is pressed.
  await expect.element(page.getByText('Busy.')).not.toBeInTheDocument()
  await page.getByRole('button', { name: /Skipped/ }).click()
  await expect.element(page.getByText('Busy.')).toBeVisible()
})

it('promises a next run until the squad is archived', async () => {
  // Night is a squad that can take work at first, so the schedule trigger shows its next run.
  const { client } = await open({}, { assignee_type: 'squad', assignee_id: 'night' })
  const next = page.getByText(/^Next Mar 5/)
  await expect.element(next).toBeVisible()
  // Writes the archived squad straight into the cache. The page has to react to the list of squads
  // alone, as the autopilot and its trigger stay as they were.
  client.setQueryData(workspaceKeys.squads('acme'), [makeSquad('night', { archived_at: time })])
  await expect.element(next).not.toBeInTheDocument()
})

it.each(['failed', 'skipped'])('renders only the visible rows of a thousand %s runs', async (status) => {
  // A distinct reason in each row lets the test find the first row, the last row and the number of
  // rows in the document.
  const many = Array.from({ length: 1000 }, (_, index) =>
    AutopilotRunSchema.parse({ id: `${index}`, status, failure_reason: `Reason ${index}.`, created_at: time }),
  )
  await open({ listAutopilotRuns: async () => many })
  // Failed runs are listed at once, but skipped ones must be unfolded first. Both ways of showing
  // them have to cope with long lists.
  if (status === 'skipped') await page.getByRole('button', { name: /Skipped/ }).click()
  await expect.element(page.getByText('Reason 0.')).toBeVisible()
  // The limit leaves room for rows rendered just outside the view, yet is far below the 1000 that
  // would appear if all were rendered.
  expect(page.getByText(/^Reason/).elements().length).toBeLessThan(60)
  // The scrolling element belongs to the page, not to the list, so the list has to work out its
  // visible rows from an outer scroller.
  const scroller = document.querySelector('[data-tab-scroll-root=object-page]')!
  scroller.scrollTo(0, scroller.scrollHeight)
  // The last row must come into view after one jump to the end, which fails if the list reserves
  // too little height for rows it has not rendered.
  await expect.element(page.getByText('Reason 999.')).toBeInViewport()
})

it('changes nothing for people without access', async () => {
  await open({}, { can_write: false })
  // The switch stays as a display of the status and is merely disabled, whereas the buttons below
  // must be gone.
  await expect.element(page.getByRole('switch')).toHaveAttribute('aria-disabled', 'true')
  // The fixtures give each of these buttons a reason to appear for somebody with access; for
  // example, "Stop run" belongs to the run that is still running.
  for (const name of ['Edit', 'Run now', 'Add trigger', 'Stop run', 'Delete trigger'])
    await expect.element(page.getByRole('button', { name, exact: true })).not.toBeInTheDocument()
})

it('saves subscribers once, when their list closes', async () => {
  const updateAutopilot = vi.fn<(...args: unknown[]) => Promise<void>>(async () => {})
  await open({ updateAutopilot })
  const subscribers = page.getByRole('button', { name: 'Mira Halvorsen' })
  await subscribers.click()
  // Picking Priya and then removing her again leaves the list as it was, so closing it must send
  // nothing. The second opening adds her for good.
  await page.getByRole('option', { name: 'Priya Raman' }).click()
  await page.getByRole('option', { name: 'Priya Raman' }).click()
  await userEvent.keyboard('{Escape}')
  await subscribers.click()
  await page.getByRole('option', { name: 'Priya Raman' }).click()
  await userEvent.keyboard('{Escape}')
  const ids = ['mira', 'priya'].map((user_id) => ({ user_type: 'member', user_id }))
  // Comparing all calls proves both halves: one call from the second closing, and none from the
  // first.
  await expect.poll(() => updateAutopilot.mock.calls).toEqual([['a', { subscribers: ids }]])
})

it('saves changed subscribers when the person leaves the page while the list is open', async () => {
  const updateAutopilot = vi.fn<(...args: unknown[]) => Promise<void>>(async () => {})
  const { unmount } = await open({ updateAutopilot })
  await page.getByRole('button', { name: 'Mira Halvorsen' }).click()
  await page.getByRole('option', { name: 'Priya Raman' }).click()
  // The list is not closed by hand in this test, so the save has to happen without that cue. It
  // must still be sent exactly once.
  reportPendingText()
  await unmount()
  const ids = ['mira', 'priya'].map((user_id) => ({ user_type: 'member', user_id }))
  await expect.poll(() => updateAutopilot.mock.calls).toEqual([['a', { subscribers: ids }]])
})

it.each(['list', 'dialog'])('keeps the subscribers that somebody else adds while the %s is open', async (place) => {
  const subscribers = (...ids: string[]) => ids.map((user_id) => ({ user_type: 'member', user_id }))
  // Kept in a variable because the test changes it later to play the other person's edit.
  const fields = { subscribers: subscribers('mira') }
  const updateAutopilot = vi.fn<(...args: unknown[]) => Promise<void>>(async () => {})
  const { client } = await open({ updateAutopilot }, fields)
  if (place === 'dialog') await page.getByRole('button', { name: 'Edit', exact: true }).click()
  await page.getByRole('button', { name: place === 'dialog' ? 'Add subscriber' : 'Mira Halvorsen' }).click()
  // Wang is added on the server after the list was opened. A save sends the full list, so sending
  // the one from the opening would remove Wang again.
  fields.subscribers = subscribers('mira', 'wang')
  await client.refetchQueries()
  await page.getByRole('option', { name: 'Priya Raman' }).click()
  await userEvent.keyboard('{Escape}')
  if (place === 'dialog') await page.getByRole('button', { name: 'Save' }).click()
  // The three people may come in any order; what counts is that neither addition is lost.
  await expect
    .poll(() => updateAutopilot.mock.calls)
    .toEqual([['a', { subscribers: expect.arrayContaining(subscribers('mira', 'wang', 'priya')) }]])
})

/**
 * Opens the list, switches one person and closes it, which triggers the save. The pattern accepts
 * either name, as the button is labelled with the current subscribers.
 */
const toggleSubscriber = async (name: string) => {
  await page.getByRole('button', { name: /Mira Halvorsen|Priya Raman/ }).click()
  await page.getByRole('option', { name }).click()
  await userEvent.keyboard('{Escape}')
}
/**
 * Picks the last mode, which has to differ from the current "Creates an issue" for a second save
 * to happen.
 */
const changeMode = async () => {
  await page.getByRole('button', { name: 'Creates an issue' }).click()
  await page.getByRole('menuitemradio').last().click()
}

it.each([
  { kind: 'property', first: () => page.getByRole('switch').click(), second: changeMode },
  { kind: 'subscriber', first: () => toggleSubscriber('Priya Raman'), second: () => toggleSubscriber('Priya Raman') },
])('tells of a refused change of a $kind though another one followed', async ({ first, second }) => {
  let refuse = () => {}
  // The first call gets a promise that stays open until `refuse` is called; later calls succeed at
  // once. The failure thus arrives after the newer change has already gone through.
  const updateAutopilot = vi
    .fn<(...args: unknown[]) => Promise<void>>(async () => {})
    .mockReturnValueOnce(new Promise((_resolve, reject) => (refuse = () => reject(new Error('No.')))))
  await open({ updateAutopilot })
  await first()
  await second()
  // Both requests must be on their way before the first is refused, or this would test two
  // separate changes and not overlapping ones.
  await expect.poll(() => updateAutopilot.mock.calls.length).toBe(2)
  refuse()
  await expect.element(page.getByText('Could not save the autopilot. Try again.')).toBeVisible()
})

it('keeps page and question when a deletion is refused', async () => {
  // Status 409 carries a message of its own, which the person must see.
  await open({ deleteAutopilot: () => Promise.reject(new ApiError('Not now.', 409, 'Conflict')) })
  await page.getByRole('button', { name: 'More actions' }).click()
  await page.getByRole('menuitem', { name: 'Delete autopilot' }).click()
  const question = page.getByRole('alertdialog')
  await question.getByRole('button', { name: 'Delete autopilot' }).click()
  await expect.element(page.getByText('Not now.')).toBeVisible()
  // Cancel must work again, which shows that the question is no longer waiting for the refused
  // request.
  await expect.element(question.getByRole('button', { name: 'Cancel' })).toBeEnabled()
  // The open question hides the page behind it from the accessibility tree, so the heading is
  // found only with `includeHidden`.
  await expect.element(page.getByRole('heading', { name: 'Report', includeHidden: true })).toBeInTheDocument()
})

// A missing autopilot offers the way back to the list, since trying again can't help. A 503 may
// pass, so it offers a retry.
it.each([
  [new ApiError('', 404, 'Not Found'), 'Autopilot not found', 'All autopilots'],
  [new ApiError('Down for repairs.', 503, 'Unavailable'), 'Could not load this autopilot', 'Try again'],
])('does not take %o for another failure', async (error, title, way) => {
  await open({ getAutopilot: () => Promise.reject(error) })
  await expect.element(page.getByText(title).last()).toBeVisible()
  await expect.element(page.getByText(way)).toBeVisible()
})

it('doesn’t open the form again when the person returns to an autopilot', async () => {
  // Replaced by the state setter once `Window` is mounted, so the test can change the address
  // without mounting the screen anew.
  let go = (_id: string) => {}
  function Window() {
    const [id, setId] = useState('a')
    useEffect(() => {
      go = setId
    }, [])
    return (
      <NavigationProvider value={stillNavigation({ pathname: `/acme/autopilots/${id}` })}>
        <AutopilotDetailScreen />
      </NavigationProvider>
    )
  }
  await show(<Window />, {
    server: {
      // The id goes into the title, so the test can tell which of the two autopilots has arrived.
      getAutopilot: async (id: string) => ({
        autopilot: { ...autopilot, id, title: `Report ${id}` },
        triggers,
        collaborators: [],
      }),
      listAutopilotRuns: async () => runs,
      listAutopilotDeliveries: async () => ({ deliveries: [] }),
    },
  })
  await page.getByRole('button', { name: 'Edit', exact: true }).click()
  await expect.element(page.getByRole('dialog')).toBeVisible()
  // Goes from a to b and back inside the same window. The open form belongs to the first visit,
  // and its state must not survive the detour.
  go('b')
  await expect.element(page.getByRole('heading', { name: 'Report b' })).toBeVisible()
  go('a')
  await expect.element(page.getByRole('heading', { name: 'Report a', includeHidden: true })).toBeInTheDocument()
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
})

it('keeps the typed text of an autopilot that somebody deletes while it is being edited', async () => {
  const missing = new ApiError('It no longer exists.', 404, 'Not Found')
  const getAutopilot = vi.fn(async () => ({ autopilot, triggers, collaborators: [] }))
  await open({ getAutopilot, updateAutopilot: () => Promise.reject(missing) })
  await page.getByRole('button', { name: 'Edit', exact: true }).click()
  const name = page.getByRole('dialog').getByRole('textbox').first()
  await name.fill('Weekly report')
  // Set before saving, so that the refetch after the refused save finds the autopilot gone too.
  getAutopilot.mockRejectedValue(missing)
  await page.getByRole('button', { name: 'Save' }).click()
  await expect.element(page.getByText('It no longer exists.')).toBeVisible()
  // The first call loaded the page and the second is the refetch. Waiting for it matters, because
  // the typed text is at risk only once the page knows of the 404.
  await expect.poll(() => getAutopilot.mock.calls.length).toBe(2)
  await expect.element(name).toHaveValue('Weekly report')
  // Closing the dialog ends the exception, and the page then says that the autopilot is missing.
  await page.getByRole('button', { name: 'Cancel' }).click()
  await expect.element(page.getByText('Autopilot not found').last()).toBeVisible()
})

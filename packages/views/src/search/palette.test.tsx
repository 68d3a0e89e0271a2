/*
 * Drives the whole palette in a browser, with a fake API behind it and spies in place of
 * navigation. A test first calls serve, which sets the workspace and registers the stores, then
 * show, and then opens the palette through its store, a page or a shortcut. It types real keys and
 * looks at the rows, the highlight, the modal store and the spies. The stores outlive a test, so
 * what the hook before each test doesn't reset has to be undone by the test that changed it.
 */
import type { Autopilot } from '@quorvel/core/api/endpoints/autopilots.ts'
import { createAuthStore, registerAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { createChatStore, registerChatStore } from '@quorvel/core/chat/chat-store.ts'
import { configStore } from '@quorvel/core/config/config-store.ts'
import { PLUGINS_V1_FLAG } from '@quorvel/core/config/feature-flags.ts'
import { makeIssue, useFakeApi } from '@quorvel/core/issues/testing/fake-api.ts'
import { defaultStorage } from '@quorvel/core/platform/storage.ts'
import { setCurrentWorkspace } from '@quorvel/core/platform/workspace-identity.ts'
import { createShortcutChord } from '@quorvel/core/shortcuts/shortcut-chord.ts'
import { useShortcutStore } from '@quorvel/core/shortcuts/shortcut-store.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import type { MemberRole } from '@quorvel/core/types/workspace.ts'
import { isTypingAhead } from '@quorvel/ui/lib/type-ahead.ts'
import { Toaster } from '@quorvel/ui/testing/toaster.tsx'
import '@quorvel/ui/styles.css'
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render, renderHook } from 'vitest-browser-react'
import { useRequestedFind } from '../issues/detail/find/requested-find.ts'
import { registerComposerFocus } from '../issues/timeline/composer/composer-focus.ts'
import { useModalStore } from '../modals/modal-store.ts'
import { useAreRowsHeld } from '../popups/held-rows.ts'
import { stillNavigation } from '../testing/still-navigation.ts'
import { testCache } from '../testing/test-cache.ts'
import { WindowProviders } from '../testing/window-providers.tsx'
import { type CommandBarContext, useRegisterCommandBarContext } from './command-bar-context.ts'
import { SearchCommand } from './search-command.tsx'
import { openPalettePage, useSearchStore } from './search-store.ts'

/**
 * The ID is the name in lower case, so "Otis" becomes "otis", which the tests expect as the
 * assignee. The signed-in user owns the agent unless the fields say otherwise.
 */
const agent = (name: string, fields: Partial<Agent> = {}): Agent => ({
  id: name.toLowerCase(),
  workspace_id: 'acme',
  name,
  owner_id: 'me',
  runtime_bound: true,
  ...fields,
})
/**
 * Both issues are shared by all tests. A test that needs other fields copies them instead of
 * changing them.
 */
const ferries = makeIssue({ title: 'Ferries are late', number: 7, identifier: 'ACM-7' })
const photos = makeIssue({ title: 'Photos are lost', number: 8, identifier: 'ACM-8' })

/**
 * Sets up a signed-in member of the workspace. The role applies to that member alone, and handlers
 * passed by a test replace the defaults, because they are spread last.
 */
function serve({ role = 'owner', ...more }: { role?: MemberRole } & Parameters<typeof useFakeApi>[0] = {}) {
  setCurrentWorkspace('acme', 'acme')
  const server = useFakeApi({
    getBaseUrl: () => 'https://team.example',
    listWorkspaces: async () => [{ id: 'acme', slug: 'acme', name: 'Acme', issue_prefix: 'ACM' }],
    listMembers: async () => [
      { id: 'm1', user_id: 'me', name: 'Mira', email: 'mira@team.example', role },
      { id: 'm2', user_id: 'zhang', name: '张伟', email: 'zw@team.example', role: 'member' },
    ],
    listAgents: async () => [agent('Otis'), agent('Fern', { owner_id: 'zhang', permission_mode: 'private' })],
    listSquads: async () => [],
    listRuntimes: async () => [],
    getAgentTaskSnapshot: async () => [],
    listPins: async () => [],
    listProjects: async () => ({ projects: [], total: 0 }),
    listIssueStatuses: async () => ({ statuses: [], total: 0 }),
    listIssueWorkflows: async () => [],
    listQuickActions: async () => ({ quick_actions: [] }),
    listTasksByIssue: async () => [],
    listIssueSubscribers: async () => [],
    listLabels: async () => ({ labels: [] }),
    listAutopilots: async () => ({ autopilots: [] }),
    listChatSessions: async () => [],
    listSkills: async () => [],
    listIssueViews: async () => [],
    getInboxUnreadSummary: async () => [],
    // Looks only at titles: "ferr" finds ACM-7, but "acm-7" finds nothing. Tests that search by
    // number bring their own answer.
    searchIssues: async ({ q }: { q: string }) => ({
      issues: [ferries, photos].filter(({ title }) => title.toLowerCase().includes(q.toLowerCase())),
    }),
    searchProjects: async () => ({ projects: [] }),
    ...more,
  })
  const auth = createAuthStore({ api: server as never, storage: defaultStorage })
  // Skips signing in. The user ID must equal the one of the first member above, which is what
  // connects the user with the role.
  auth.setState({ user: { id: 'me', email: 'mira@team.example', name: 'Mira' }, status: 'authenticated' })
  registerAuthStore(auth)
  registerChatStore(createChatStore({ storage: defaultStorage }))
}

/**
 * Calls the hook a fixed number of times, as React requires, and passes null for a missing
 * context. A third context would be ignored. The button gives the tests something outside the
 * palette to focus.
 */
function Page({ contexts }: { contexts: readonly CommandBarContext[] }) {
  const [first = null, second = null] = contexts
  useRegisterCommandBarContext(first)
  useRegisterCommandBarContext(second)
  return <button type="button">The page</button>
}

const push = vi.fn()
const openInNewTab = vi.fn()

async function show(...contexts: CommandBarContext[]) {
  await render(
    <WindowProviders client={testCache()} navigation={stillNavigation({ push, openInNewTab })} slug="acme">
      <Page contexts={contexts} />
      <SearchCommand />
      <Toaster />
    </WindowProviders>,
  )
}
/**
 * Waits for the focus, since keys typed earlier would go to the page instead of the field.
 */
async function open() {
  useSearchStore.getState().setOpen(true)
  await expect.element(input()).toHaveFocus()
}
const input = () => page.getByRole('combobox')
const row = (name: string | RegExp) => page.getByRole('option', { name })
/**
 * Reads the DOM at this moment and doesn't wait. It gives undefined if no row is highlighted.
 */
const highlighted = () => document.querySelector('[data-qv=palette-item][aria-selected=true]')?.textContent
/**
 * Polls, because results arrive later than the keys. Tests wait for this before they press Enter,
 * which acts on the highlighted row.
 */
const isHighlighted = (text: string) => expect.poll(highlighted).toContain(text)
/**
 * Contains only rendered rows, in DOM order. The text of a row's parts is joined without spaces,
 * as in "ACM-8Photos are lost".
 */
const rows = () => [...document.querySelectorAll('[data-qv=palette-item]')].map((item) => item.textContent)

beforeEach(() => {
  push.mockReset()
  openInNewTab.mockReset()
  useModalStore.getState().close()
  useSearchStore.setState({ open: false, launchPage: null })
})

it('opens what is found, here or in a new tab, and lets the best match work on the open issue', async () => {
  serve()
  // The open issue is ACM-8 and the one searched for is ACM-7, so the assertions can tell which of
  // them an action used.
  await show({ kind: 'issue', issue: photos })
  await open()
  await userEvent.keyboard('ferr')
  await isHighlighted('ACM-7')
  await userEvent.keyboard('{Control>}{Enter}{/Control}')
  // The new tab stays in the background, yet the palette closes.
  expect(openInNewTab).toHaveBeenCalledWith('/acme/issues/ACM-7', undefined, { activate: false })
  await expect.element(input()).not.toBeInTheDocument()

  await open()
  await expect.element(input()).toHaveValue('')
  await userEvent.keyboard('otis')
  await isHighlighted('Otis')
  await expect.element(row('Assign ACM-8 to Otis')).toBeVisible()
  // The agent itself comes first and the assignment right after it, so one step down is enough.
  // Choosing it opens a confirmation and assigns nothing yet.
  await userEvent.keyboard('{ArrowDown}{Enter}')
  expect(useModalStore.getState()).toMatchObject({
    modal: 'issue-run-confirm',
    data: { issueIds: [photos.id], mode: 'assign', assigneeId: 'otis' },
  })

  useModalStore.getState().close()
  await open()
  await userEvent.keyboard('Rewrite everything')
  // Waits until the row can be chosen; pressing Enter on a disabled row would do nothing.
  await expect.element(row(/Hand “Rewrite everything”/)).not.toHaveAttribute('aria-disabled')
  // Going up from the first row wraps around to the last one, which hands the text to an agent.
  await userEvent.keyboard('{ArrowUp}{Enter}')
  expect(useModalStore.getState()).toMatchObject({
    modal: 'quick-create-issue',
    data: { prompt: 'Rewrite everything', parent_issue_id: photos.id },
  })
})

it('leaves the focus to the page that it opens, and otherwise returns it', async () => {
  serve()
  await show()
  const button = page.getByRole('button', { name: 'The page' })
  for (const { keys, keepsFocus } of [
    { keys: '{Escape}', keepsFocus: true },
    { keys: '{Control>}{Enter}{/Control}', keepsFocus: true },
    { keys: '{Enter}', keepsFocus: false },
  ]) {
    // Focuses the button first, so that there is an element to which the focus can return.
    await button.click()
    await open()
    await userEvent.keyboard('ferr')
    await isHighlighted('ACM-7')
    await userEvent.keyboard(keys)
    await expect.element(input()).not.toBeInTheDocument()
    // Plain Enter navigates, and pulling the focus back to the button would take it from the new
    // page. Escape and Ctrl+Enter leave the user where they were, so the button gets it back.
    expect(document.activeElement, keys).toBe(keepsFocus ? button.element() : document.body)
  }
  expect(push).toHaveBeenCalledWith('/acme/issues/ACM-7')
})

it('highlights the agent that is being typed, not "Unassigned", which has the same letters', async () => {
  serve()
  await show()
  openPalettePage({ page: { type: 'issue-assignee', target: { kind: 'single', issue: photos } }, crumbs: ['ACM-8'] })
  await isHighlighted('Unassigned')
  // Both "Unassigned" and "Otis" contain an "i". Without a query the former comes first; with one,
  // the name must win while the other row stays in the list.
  await userEvent.keyboard('i')
  await isHighlighted('Otis')
  await expect.element(row('Unassigned')).toBeVisible()
})

it('searches people, issues or commands alone after a prefix', async () => {
  serve()
  await show()
  await open()
  // The name has no Latin letters. It is read as "Zhang Wei", of which "zhangw" is the beginning
  // once the space is left out.
  await userEvent.keyboard('@zhangw')
  // The pinyin table is loaded by the first search that needs it.
  await isHighlighted('张伟')
  await userEvent.fill(input(), '#')
  await expect.element(page.getByText('Type a number or a few words')).toBeVisible()
  await userEvent.fill(input(), '#photos')
  // Compares the complete list, so a command or a person among the issues would fail the test.
  await expect.poll(rows).toEqual(['ACM-8Photos are lost'])
  await userEvent.fill(input(), '>theme')
  await isHighlighted('Change theme')
  // The name of the agents' space in the rail.
  await userEvent.fill(input(), '>team')
  await isHighlighted('Agents')
})

it('shows the words of a found comment on its issue’s page, but no issue number or hidden part of a link', async () => {
  // The digits "476" occur only in the address of the mention, which readers of the comment don't
  // see.
  const comment = '[@Otis](mention://agent/5f476) the lens is dirty'
  const found = { ...photos, match_source: 'comment', matched_comment_snippet: comment }
  serve({ searchIssues: async () => ({ issues: [found] }) })
  await show()
  const findAfter = async (text: string) => {
    // Clears what the previous call left behind; otherwise an old text could pass for the result
    // of this search.
    useRequestedFind.setState({ issueId: null, text: '' })
    push.mockReset()
    await open()
    await userEvent.keyboard(text)
    await isHighlighted('ACM-8')
    await userEvent.keyboard('{Enter}')
    await expect.poll(() => push.mock.calls.length).toBe(1)
    return useRequestedFind.getState().text
  }
  expect(await findAfter('lens')).toBe('lens')
  // The issue still opens, but with nothing to find, as the match isn't in the visible words.
  expect(await findAfter('476')).toBe('')
  // The handler returns this same object, so the next search gets the new snippet. Here "8" occurs
  // only in an issue number.
  found.matched_comment_snippet = 'ACM-8 is done'
  expect(await findAfter('8')).toBe('')
})

it('keeps the highlight where somebody put it, and never lets an old result be opened', async () => {
  // Collects the resolvers of the pending searches, so that the test decides when each one is
  // answered.
  const searches: ((found: { issues: Issue[] }) => void)[] = []
  serve({ searchIssues: () => new Promise<{ issues: Issue[] }>((resolve) => searches.push(resolve)) })
  await show()
  await open()
  await userEvent.keyboard('otis')
  await isHighlighted('Otis')
  await userEvent.keyboard('{ArrowDown}')
  await isHighlighted('Chat with Otis')
  // The four letters are expected to cause a single request.
  await expect.poll(() => searches.length).toBe(1)
  searches[0]!({ issues: [makeIssue({ title: 'Otis sleeps' })] })
  await expect.element(row(/Otis sleeps/)).toBeVisible()
  // The highlight was moved by hand, so a result that arrives afterwards must not take it away.
  expect(highlighted()).toContain('Chat with Otis')

  // The text is now "otis s", and its search is never answered. The old row stays visible but
  // disabled, so Enter neither navigates nor closes the palette.
  await userEvent.keyboard(' s')
  await expect.element(row(/Otis sleeps/)).toHaveAttribute('aria-disabled', 'true')
  await userEvent.keyboard('{Enter}')
  expect(push).not.toHaveBeenCalled()
  await expect.element(input()).toBeVisible()
})

it('opens the first result when Enter was pressed before the results had loaded', async () => {
  const searches: ((found: { issues: Issue[] }) => void)[] = []
  serve({ searchIssues: () => new Promise<{ issues: Issue[] }>((resolve) => searches.push(resolve)) })
  await show()
  await open()
  await userEvent.fill(input(), 'xyz')
  await userEvent.keyboard('{Enter}')
  await expect.poll(() => searches.length).toBe(1)
  // An early Enter waits for results to open. With an empty answer the row for handing over gets
  // the highlight, but the waiting key must not choose it, as the empty modal store shows.
  searches[0]!({ issues: [] })
  await isHighlighted('Hand “xyz” to an agent')
  expect(useModalStore.getState().modal).toBeNull()

  await userEvent.fill(input(), 'acm-7')
  await userEvent.keyboard('{Enter}')
  await expect.poll(() => searches.length).toBe(2)
  searches[1]!({ issues: [ferries] })
  // Comparing all calls also proves that the waiting Enter navigates only once.
  await expect.poll(() => push.mock.calls).toEqual([['/acme/issues/ACM-7']])
  await expect.element(input()).not.toBeInTheDocument()
})

it('opens the best result of the new text if Enter was pressed before it had loaded', async () => {
  const searches: ((found: { issues: Issue[] }) => void)[] = []
  serve({
    searchIssues: () => new Promise<{ issues: Issue[] }>((resolve) => searches.push(resolve)),
    // This chat is found without the issue search, so it gets the highlight while that search is
    // still pending.
    listChatSessions: async () => [{ id: 'c1', agent_id: 'otis', title: 'Old ferries' }],
  })
  await show()
  await open()
  await userEvent.fill(input(), 'ferr')
  await expect.poll(() => searches.length).toBe(1)
  await isHighlighted('Old ferries')
  searches[0]!({ issues: [ferries] })
  // Nobody has moved the highlight, so it may go to the better match when that arrives.
  await isHighlighted('Ferries are late')
  // The text becomes "ferri", which the chat title still matches. Enter must nevertheless wait for
  // the second answer instead of opening the chat or the old result.
  await userEvent.keyboard('i{Enter}')
  await expect.poll(() => searches.length).toBe(2)
  searches[1]!({ issues: [ferries] })
  await expect.poll(() => push.mock.calls).toEqual([['/acme/issues/ACM-7']])
})

it('leads back from a page to the root and its text, and closes with Escape unless a word is being composed', async () => {
  serve()
  await show()
  const pageKeys = vi.fn()
  // Listens in the capture phase, in which the document comes right after the window. A key that
  // this listener must not see has to be stopped before that.
  document.addEventListener('keydown', pageKeys, true)
  await open()
  await userEvent.keyboard('theme')
  await isHighlighted('Change theme')
  await userEvent.keyboard('{Enter}')
  await expect.element(page.getByRole('navigation', { name: 'Where you are' })).toHaveTextContent('Change theme')
  await userEvent.keyboard('night')
  // "night" isn't in the label but among the keywords of the dark mode, and no colour theme
  // matches it.
  await expect.poll(rows).toEqual(['Dark'])
  // Holding Backspace empties the field, but doesn't leave the page.
  await userEvent.keyboard('{Backspace>9/}')
  // Five of the nine key events delete "night"; the other four find the field empty and must have
  // no effect.
  await expect.element(input()).toHaveValue('')
  await expect.element(page.getByRole('navigation', { name: 'Where you are' })).toBeVisible()
  // The next press leaves the page. Holding the key doesn't go on to delete the text of the previous page.
  await userEvent.keyboard('{Backspace>9/}')
  // The first key event goes back. If the eight repeats still counted, they would delete all five
  // letters of "theme".
  await expect.element(input()).toHaveValue('theme')

  const escape = { key: 'Escape', bubbles: true, cancelable: true }
  // During composition Escape belongs to the input method, which uses it to cancel the word. The
  // event is built by hand because ordinary key presses don't set this flag.
  input()
    .element()
    .dispatchEvent(new KeyboardEvent('keydown', { ...escape, isComposing: true }))
  await expect.element(input()).toHaveValue('theme')
  // The listener has recorded all the keys typed so far, so it is cleared to observe Escape alone.
  pageKeys.mockClear()
  await userEvent.keyboard('{Escape}')
  await expect.element(input()).not.toBeInTheDocument()
  expect(pageKeys).not.toHaveBeenCalled()
  document.removeEventListener('keydown', pageKeys, true)
})

it('a double click on "Set priority" does not also choose a priority', async () => {
  const updateIssue = vi.fn(async () => photos)
  serve({ updateIssue })
  await show({ kind: 'issue', issue: photos })
  await open()
  // The first click replaces the rows, so the second one can land on a priority at the same
  // position.
  await row(/^Set priority/).dblClick()
  await expect.element(page.getByRole('navigation', { name: 'Where you are' })).toHaveTextContent('Set priority')
  await expect.element(row('Urgent')).toBeVisible()
  expect(updateIssue).not.toHaveBeenCalled()
})

it('changes an issue by single keys, and says why a change was refused once the palette has gone', async () => {
  const updateIssue = vi.fn().mockRejectedValue(new Error('This issue is being archived.'))
  serve({ updateIssue })
  // Registers an open issue and one under the cursor. The crumb "ACM-8" below shows that the
  // shortcut takes the open one.
  await show({ kind: 'issue', issue: photos }, { kind: 'issue', issue: ferries, cursor: true })
  // Repeats the key until the palette opens, since the shortcut may not be listening yet right
  // after rendering.
  await expect
    .poll(async () => {
      await userEvent.keyboard('p')
      return useSearchStore.getState().open
    })
    .toBe(true)
  await expect.element(page.getByRole('navigation', { name: 'Where you are' })).toHaveTextContent('ACM-8Set priority')
  await expect.element(row('No priority')).toContainElement(page.getByRole('img', { name: 'Current' }).element())
  await userEvent.fill(input(), 'urg')
  await isHighlighted('Urgent')
  await userEvent.keyboard('{Enter}')
  // The palette closes without waiting for the server, so the refusal has to appear outside it.
  await expect.element(page.getByText('This issue is being archived.')).toBeVisible()
  expect(updateIssue).toHaveBeenCalledWith(photos.id, { priority: 'urgent' })
  await expect.element(input()).not.toBeInTheDocument()
})

it('changes an issue by a shortcut with Ctrl, too, but not from a menu, which can belong to another issue', async () => {
  serve()
  // The shortcut store is shared, so the chord is reset when the test ends, even if it fails.
  useShortcutStore.getState().setShortcut('setIssuePriority', createShortcutChord('E', { primary: true }))
  onTestFinished(() => useShortcutStore.getState().resetAll())
  await show({ kind: 'issue', issue: photos })
  const pressAndLook = async () => {
    await userEvent.keyboard('{Control>}e{/Control}')
    return useSearchStore.getState().open
  }
  await expect.poll(pressAndLook).toBe(true)
  await userEvent.keyboard('{Escape}')
  await expect.element(input()).not.toBeInTheDocument()
  // Turns the focused page element into a menu by its role alone. The same chord that has just
  // worked must now be ignored.
  page.getByRole('button', { name: 'The page' }).element().setAttribute('role', 'menu')
  await page.getByRole('menu').click()
  expect(await pressAndLook()).toBe(false)
})

it('keeps the changed issue in its list until the next key, so that another shortcut can follow', async () => {
  serve({ updateIssue: async () => photos })
  const { result: areRowsHeld } = await renderHook(useAreRowsHeld)
  await show()
  openPalettePage({ page: { type: 'issue-priority', target: { kind: 'single', issue: photos } }, crumbs: ['ACM-8'] })
  await isHighlighted('Urgent')
  await userEvent.keyboard('{Enter}')
  await expect.element(input()).not.toBeInTheDocument()
  // A modifier by itself doesn't count as the next key, because it may be the start of a shortcut.
  await userEvent.keyboard('{Shift}')
  // Polling would succeed at once for a value that is already true. A short wait gives a wrong
  // release time to show up.
  await new Promise((resolve) => setTimeout(resolve, 50))
  expect(areRowsHeld.current).toBe(true)
  await userEvent.keyboard('j')
  await expect.poll(() => areRowsHeld.current).toBe(false)
})

it('renders only the visible rows of a thousand labels, and the arrow keys still reach the last label', async () => {
  const labels = Array.from({ length: 1000 }, (_, index) => ({ id: `${index}`, name: `Label ${index}` }))
  serve({ listLabels: async () => ({ labels }) })
  await show()
  openPalettePage({ page: { type: 'issue-labels', target: { kind: 'single', issue: photos } }, crumbs: ['ACM-8'] })
  await isHighlighted('Label 0')
  // The bound is loose because the number of rendered rows depends on the window. It only has to
  // be far below a thousand.
  expect(rows().length).toBeLessThan(60)

  // Label 250 at 9000 pixels corresponds to rows about 36 pixels high, so a different row height
  // can require another offset.
  page.getByRole('listbox').element().scrollTo({ top: 9000 })
  await expect.element(row('Label 250')).toBeInViewport()
  // All labels contain an "l", so the list stays the same, but new text still brings the highlight
  // and the scroll position back to the start.
  await userEvent.keyboard('l')
  await isHighlighted('Label 0')
  await expect.element(row('Label 0')).toBeInViewport()

  // Wraps from the first label to the last, which isn't rendered at that point and must be
  // scrolled into view.
  await userEvent.keyboard('{ArrowUp}')
  await isHighlighted('Label 999')
  await expect.element(row('Label 999')).toBeInViewport()
  // The first press wraps from 999 to 0 and the second goes on to 1.
  await userEvent.keyboard('{ArrowDown}{ArrowDown}')
  await isHighlighted('Label 1')
})

it.each([
  { kind: 'single', issue: photos } as const,
  { kind: 'batch', issues: [photos, ferries], clearSelection: () => {} } as const,
])('adds a label, or removes it if all have it, and closes ($kind)', async (target) => {
  const labels = ['Bug', 'Interface'].map((name) => ({ id: name, name }))
  // Plays the part of the server's stored labels. Both the single and the batch handlers change
  // it, and later reads return it.
  let own: typeof labels = []
  /** The target with its current labels, as a page registers it. */
  const ownTarget = () =>
    target.kind === 'single'
      ? target
      : { ...target, issues: target.issues.map((issue) => ({ ...issue, labels: own as Issue['labels'] })) }
  const change = vi.fn()
  const attached = async (id: string, isAdded: boolean) => {
    change(id, isAdded)
    // Only the chosen label changes and the rest keep their state: adding "Interface" to an empty
    // list gives that label, and removing it gives an empty list again. Comparing by identity
    // works because the entries come from the same array.
    own = labels.filter((label) => (label.id === id ? isAdded : own.includes(label)))
    return { labels: own }
  }
  serve({
    listLabels: async () => ({ labels }),
    listIssueLabels: async () => ({ labels: own }),
    attachLabel: (_issue: string, id: string) => attached(id, true),
    detachLabel: (_issue: string, id: string) => attached(id, false),
    batchUpdateIssues: async (ids: string[], _updates: unknown, update: { labels: Record<string, string[]> }) => {
      // Takes the first ID of the first operation, which suffices because a choice changes one
      // label. The name of the operation tells whether it is added or removed.
      await attached(Object.values(update.labels)[0]![0]!, 'add' in update.labels)
      return { updated: ids.length }
    },
  })
  await show()
  const choose = async (name: string) => {
    // Builds the target anew for each choice. With the first target, a batch would still appear to
    // lack the label, and the second choice would add it again.
    openPalettePage({ page: { type: 'issue-labels', target: ownTarget() }, crumbs: ['ACM-8'] })
    await isHighlighted('Bug')
    await userEvent.keyboard(`${name}{Enter}`)
    await expect.element(input()).not.toBeInTheDocument()
  }
  await choose('int')
  await expect.element(page.getByText('Label “Interface” added')).toBeVisible()
  await choose('int')
  await expect.element(page.getByText('Label “Interface” removed')).toBeVisible()
  expect(change.mock.calls).toEqual([
    ['Interface', true],
    ['Interface', false],
  ])
})

it('opens a pasted link', async () => {
  serve()
  await show()
  await open()
  await input().fill('https://team.example/acme/issues/ACM-7#comment-1')
  await isHighlighted('Open link')
  await userEvent.keyboard('{Enter}')
  // The link starts with the base URL of the fake server, so it opens inside the app, and the part
  // after "#" is kept.
  expect(push).toHaveBeenCalledWith('/acme/issues/ACM-7#comment-1')
})

it('reports that an autopilot could not be paused', async () => {
  serve({ updateAutopilot: () => Promise.reject(new Error('The server is full.')) })
  await show({ kind: 'autopilot', autopilot: { id: 'a', title: 'Nightly check', status: 'active' } as Autopilot })
  await open()
  await userEvent.keyboard('pause')
  await isHighlighted('Pause autopilot')
  await userEvent.keyboard('{Enter}')
  await expect.element(page.getByText('The server is full.')).toBeVisible()
})

it('offers what plugins can do with the open issue', async () => {
  const invokePluginHook = vi.fn().mockResolvedValue({ status: 'ok' })
  // Has one hook that can be started by hand and one modal surface, the two kinds of action
  // checked below.
  const installation = {
    id: 'visits',
    name: 'Site visits',
    enabled: true,
    hooks: [{ key: 'plan', name: 'Plan a visit', triggers: ['manual'] }],
    surfaces: [{ key: 'report', name: 'Write visit report', type: 'modal' }],
  }
  serve({ listPluginInstallations: async () => ({ plugins: [installation] }), invokePluginHook })
  // Plugins are behind a feature flag. The flags are global and therefore cleared when the test
  // ends.
  configStore.getState().setFeatureFlags({ [PLUGINS_V1_FLAG]: true })
  onTestFinished(() => configStore.getState().setFeatureFlags({}))
  await show({ kind: 'issue', issue: photos })
  await open()
  await userEvent.keyboard('plan a v')
  await isHighlighted('Plan a visit')
  await userEvent.keyboard('{Enter}')
  await expect.element(page.getByText('Done: Plan a visit')).toBeVisible()
  expect(invokePluginHook).toHaveBeenCalledWith('visits', 'plan', { trigger: 'manual', issue_id: photos.id })

  await open()
  // The row's own name doesn't contain this text, so it is found by the name of its plugin.
  await userEvent.keyboard('site visits')
  await row(/Write visit report/).click()
  // The target joins the ID of the installation and the key of the surface with a colon.
  expect(useModalStore.getState()).toMatchObject({
    modal: 'plugin-surface',
    data: { target: 'visits:report', issueId: photos.id },
  })
})

it('leaves guests the way to the comment box, and nothing that changes an issue or leads to the team', async () => {
  serve({ role: 'guest' })
  await show({ kind: 'issue', issue: photos })
  const focus = vi.fn()
  const end = registerComposerFocus(photos.id, focus)
  await open()
  // Tries an agent, the people prefix and a page of the team. For other roles, unmatched text
  // offers to hand it to an agent; the empty list shows that guests don't get that row either.
  for (const query of ['otis', '@otis', 'runtimes']) {
    await userEvent.fill(input(), query)
    await expect.element(page.getByText('Nothing found')).toBeVisible()
    expect(rows()).toEqual([])
  }
  await userEvent.keyboard('{Escape}')
  await expect.element(input()).not.toBeInTheDocument()
  // The "s" must not open a page for changing the issue, and the "r" must still reach the comment
  // box.
  await userEvent.keyboard('sr')
  expect(focus).toHaveBeenCalledOnce()
  expect(useSearchStore.getState().open).toBe(false)
  end()
})

it('keeps a reply that is typed while the first side peek is still loading', async () => {
  serve({})
  await show({ kind: 'issue', issue: photos, cursor: true })
  // Without a peek in the document, the key must not start holding back what is typed.
  await userEvent.keyboard('r')
  expect(isTypingAhead()).toBe(false)
  const peek = document.createElement('aside')
  // This element is all that differs between the two presses, so its presence for the issue is
  // what makes typing ahead begin.
  peek.dataset['issuePeek'] = photos.id
  document.body.append(peek)
  onTestFinished(() => peek.remove())
  await userEvent.keyboard('r')
  expect(isTypingAhead()).toBe(true)
  await userEvent.keyboard('{Escape}')
})

it.each([
  { deleted: 2, message: '2 issues deleted', isCleared: true },
  { deleted: 1, message: '1 of 2 issues deleted', isCleared: false },
])('deletes a selection, and keeps it when only $deleted went', async ({ deleted, message, isCleared }) => {
  serve({ batchDeleteIssues: async () => ({ deleted }) })
  const clearSelection = vi.fn()
  const issues = [photos, ferries]
  // The selection has two issues, so a server count of 1 means that one of them remains.
  await show({ kind: 'issues', issues, selectedIds: new Set(issues.map(({ id }) => id)), clearSelection })
  await open()
  await userEvent.keyboard('delete')
  await isHighlighted('Delete 2 issues')
  await userEvent.keyboard('{Enter}')
  // Needs the exact name, since "Delete" would otherwise also match longer names that contain it.
  await page.getByRole('button', { name: 'Delete', exact: true }).click()
  await expect.element(page.getByText(message)).toBeVisible()
  // After a partial deletion the selection stays, so that the user can see or retry what is left.
  expect(clearSelection).toHaveBeenCalledTimes(isCleared ? 1 : 0)
})

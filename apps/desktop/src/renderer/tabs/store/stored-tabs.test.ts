/*
 * Checks what the tab store writes to storage and what it makes of stored data when it starts.
 * Several stores on one `memoryStorage` act as windows that share it, and a new store on the same
 * storage acts as a restart. The later tests put damaged or older data in place first and compare
 * the groups that come out.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { memoryStorage } from './memory-storage.test-support.ts'
import { createTabStore } from './tab-store.ts'
import type { PersistedTabs } from './window-tab-storage.ts'

const KEY = 'quorvel_tabs'
/**
 * Reads the raw stored state, past any store, to show what another window would find.
 */
const storedIn = (storage: ReturnType<typeof memoryStorage>): PersistedTabs =>
  JSON.parse(storage.getItem(KEY)!).state as PersistedTabs
const urlsIn = ({ byWorkspace }: { byWorkspace: Record<string, { tabs: { url: string }[] }> }) =>
  Object.fromEntries(Object.entries(byWorkspace).map(([slug, { tabs }]) => [slug, tabs.map((tab) => tab.url)]))

/**
 * Starts a store on the given state. Version 5 is the current format, so only the tests for older
 * formats pass another number.
 */
function restore(state: unknown, version = 5) {
  const storage = memoryStorage({ [KEY]: JSON.stringify({ state, version }) })
  return { storage, store: createTabStore(storage) }
}

let warn: ReturnType<typeof vi.spyOn>
beforeEach(() => {
  // Keeps expected warnings out of the output and lets a test check their text.
  warn = vi.spyOn(console, 'warn').mockReturnValue()
})
afterEach(() => vi.restoreAllMocks())

it('everything is as it was after a restart', () => {
  const storage = memoryStorage()
  const before = createTabStore(storage)
  const tabs = before.getState()
  tabs.switchWorkspace('w')
  tabs.openTab('/w/inbox', 'Inbox', { activate: true })
  tabs.togglePin(tabs.openTab('/w/issues/QRV-1', 'Wings'))
  const id = before.getState().byWorkspace['w']!.activeTabId
  tabs.commitScrollMemento(id, '/w/inbox', { list: { top: 900 } })
  tabs.navigateActiveSession('/w/projects')
  tabs.updateTab(id, { title: 'Projects' })
  // `tabs` is a snapshot from before the actions. Its methods still work, but its data is out of
  // date, so the state is read again.
  const { activeWorkspaceSlug, byWorkspace } = before.getState()
  expect(createTabStore(storage).getState()).toMatchObject({ activeWorkspaceSlug, byWorkspace })
})

it('a tab that is used for months stores only the steps around its page', () => {
  const storage = memoryStorage()
  const store = createTabStore(storage)
  store.getState().switchWorkspace('w')
  for (let step = 1; step <= 300; step += 1) store.getState().navigateActiveSession(`/w/issues/QRV-${step}`)
  const { history } = createTabStore(storage).getState().byWorkspace['w']!.tabs[0]!
  // The first page and 300 steps make 301 entries. The current page is the last of them, so it is
  // stored with the 100 before it. The running window keeps them all.
  expect(history.stack).toHaveLength(101)
  expect(history.stack[history.index]).toBe('/w/issues/QRV-300')
  expect(store.getState().byWorkspace['w']!.tabs[0]!.history.stack).toHaveLength(301)
})

it('windows that show different workspaces never erase each other’s tabs', () => {
  const storage = memoryStorage()
  const first = createTabStore(storage)
  first.getState().switchWorkspace('a')
  first.getState().switchWorkspace('b')
  const second = createTabStore(storage)
  // This window loads before the third one, but first writes after it.
  const early = createTabStore(storage)
  // From here each window changes a different workspace, while its own copies of the others grow
  // old. Writing a whole old copy would lose the inbox tabs of `a` and `b`.
  second.getState().switchWorkspace('a')
  second.getState().openTab('/a/inbox', '')
  first.getState().openTab('/b/inbox', '')
  early.getState().switchWorkspace('c')
  expect(urlsIn(storedIn(storage))).toEqual({
    a: ['/a/issues', '/a/inbox'],
    b: ['/b/issues', '/b/inbox'],
    c: ['/c/issues'],
  })

  // Switching to a workspace picks up what another window has stored for it since.
  first.getState().switchWorkspace('a')
  expect(urlsIn(first.getState())['a']).toEqual(['/a/issues', '/a/inbox'])
  // No other window has changed `b`, so switching back must keep the very object that is in
  // memory.
  const held = first.getState().byWorkspace['b']
  first.getState().switchWorkspace('b')
  expect(first.getState().byWorkspace['b']).toBe(held)

  second.getState().openTab('/a/views', '')
  // `a` must go although another window has just written to it, since its slug is no longer valid.
  first.getState().validateWorkspaceSlugs(new Set(['b', 'c']))
  expect(Object.keys(storedIn(storage).byWorkspace)).toEqual(['b', 'c'])
  early.getState().reset()
  expect(storedIn(storage)).toEqual({ activeWorkspaceSlug: null, byWorkspace: {} })
})

it('a write that the full storage refused is made up for by the next one', () => {
  const storage = memoryStorage()
  const store = createTabStore(storage)
  store.getState().switchWorkspace('a')
  // `setItem` throws from here on. Opening a tab must still work in memory.
  storage.isFull = true
  store.getState().openTab('/a/inbox', '')
  storage.isFull = false
  // This action concerns only `b`, yet its write must also bring the tab of `a` that was refused
  // before.
  store.getState().switchWorkspace('b')
  expect(urlsIn(storedIn(storage))['a']).toEqual(['/a/issues', '/a/inbox'])
})

/**
 * `url` is unknown so that broken values fit. The id doubles as the title, which is why a page can
 * get the title `a` below.
 */
const tab = (id: string, url: unknown, more: object = {}) => ({ id, url, title: id, ...more })

it('a broken tab or group costs only itself', () => {
  const { store, storage } = restore({
    activeWorkspaceSlug: 'gone',
    byWorkspace: {
      gone: { tabs: [tab('x', '/x/issues')] },
      broken: 7,
      listless: { tabs: 'none' },
      w: { tabs: [null, tab('a', 5), tab('b', '/w'), { url: '/w/inbox', memento: 3, history: 'x' }] },
    },
  })
  // `gone` has no tab that belongs to it, so the active workspace falls to `w`, the only group
  // with usable tabs.
  expect(store.getState().activeWorkspaceSlug).toBe('w')
  // The null entry and the numeric URL are dropped. `/w` becomes the issues page, and the last tab
  // survives without an id and with an unusable memento and history.
  expect(urlsIn(store.getState())).toEqual({ w: ['/w/issues', '/w/inbox'] })
  expect(warn).toHaveBeenCalledWith(
    '[tab-store] dropping persisted tab "/x/issues" from group "gone" — url/slug mismatch',
  )
  store.getState().openTab('/w/views', '')
  // A write keeps the groups that couldn't be read, behind the usable one, instead of erasing
  // them.
  expect(Object.keys(storedIn(storage).byWorkspace)).toEqual(['w', 'gone', 'broken', 'listless'])
})

it('values that no window would have stored are put right', () => {
  const uuid = '0b8f9c1e-1111-4222-8333-abcdefabcdef'
  const { store } = restore({
    byWorkspace: {
      docs: {
        activeTabId: 'nobody',
        recentTabIds: [5, 'a', 'a', 'b'],
        browsingHistory: ['/docs/issues', 7, '/other/issues', '/docs/issues#x', '/docs/inbox'],
        browsingHistoryTitles: { '/docs/issues': ' ', '/docs/inbox': 'Inbox' },
        issueAliases: { [uuid]: 'QRV/1', x: 'QRV-1' },
        tabs: [
          tab('a', '/docs/issues', {
            pinned: 'true',
            history: { stack: ['/docs/1', '/docs/2', '/docs/issues'], index: 9 },
            memento: { scroll: { k: { top: 1 }, l: null }, view: null },
          }),
          tab('b', '/docs/views', { pinned: true, history: { stack: [] }, memento: { scroll: null, view: {} } }),
        ],
      },
    },
  })
  // No tab has the id `nobody`, so `b` is active: it is pinned and therefore comes first. It is
  // missing from the recent tabs because it is the active one. The text `'true'` doesn't pin `a`,
  // and its index 9 is cut to 2, the last of three entries. The blank title of the issues page is
  // filled from tab `a`, and `/docs/issues#x` counts as a repeat of that page.
  expect(store.getState().byWorkspace['docs']).toMatchObject({
    activeTabId: 'b',
    recentTabIds: ['a'],
    browsingHistory: ['/docs/issues', '/docs/inbox'],
    browsingHistoryTitles: { '/docs/issues': 'a', '/docs/inbox': 'Inbox' },
    issueAliases: {},
    tabs: [
      { id: 'b', pinned: true, history: { stack: ['/docs/views'], index: 0 }, memento: { scroll: {}, view: {} } },
      { id: 'a', pinned: false, history: { index: 2 }, memento: { scroll: { k: { top: 1 } }, view: {} } },
    ],
  })
})

it('tabs of the first version are sorted into their workspaces', () => {
  // The first version had one flat list for all workspaces, with `path` in place of `url`.
  const old = (id: string, path: unknown) => ({ id, path, title: id, icon: 'Bot' })
  const { store } = restore(
    {
      tabs: [old('1', '/a/issues'), old('2', '/b/inbox'), old('3', '/workspaces/new'), null, old('4', {})],
      activeTabId: '2',
    },
    1,
  )
  // The active workspace follows from the active tab, `2`, whose path lies in `b`.
  expect(store.getState().activeWorkspaceSlug).toBe('b')
  // `/workspaces/new` belongs to no workspace, so it is left out like the two broken entries.
  expect(urlsIn(store.getState())).toEqual({ a: ['/a/issues'], b: ['/b/inbox'] })
})

it('tabs of version 4 give their workspace its first history', () => {
  // Builds a history whose last entry is the current page.
  const history = (...stack: string[]) => ({ history: { stack, index: stack.length - 1 } })
  const { store, storage } = restore(
    {
      activeWorkspaceSlug: 'w',
      byWorkspace: {
        w: {
          activeTabId: 'c',
          recentTabIds: ['b'],
          tabs: [
            tab('a', '/w/views', history('/w/views')),
            tab('b', '/w/inbox', history('/w/agents', '/w/inbox')),
            tab('c', '/w/issues/QRV-2', history('/w/issues', '/w/issues/QRV-1', '/w/issues/QRV-2')),
          ],
        },
      },
    },
    4,
  )
  // The active tab `c` comes first, read backwards from its current page, then the recent tab `b`
  // in the same way, then `a`.
  expect(store.getState().byWorkspace['w']!.browsingHistory).toEqual(
    ['issues/QRV-2', 'issues/QRV-1', 'issues', 'inbox', 'agents', 'views'].map((path) => `/w/${path}`),
  )
  // Nothing was changed after the start, so loading alone must have stored the new format.
  expect(JSON.parse(storage.getItem(KEY)!).version).toBe(5)
})

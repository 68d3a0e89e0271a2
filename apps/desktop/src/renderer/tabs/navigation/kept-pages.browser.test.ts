import { askBeforeDiscarding, registerText } from '@quorvel/ui/lib/typed-text.ts'
import { createMemoryRouter } from 'react-router'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { getActiveTab, useTabStore } from '../store/tab-store.ts'
import { closeTabs, guardKeptPages, useKeptPages } from './kept-pages.ts'
import { tabNavigation } from './navigation-adapter.ts'
import { setActiveHost } from './scroll-restoration.ts'
import { startTabCoordinator } from './tab-coordinator.ts'

const tabs = () => useTabStore.getState()
const shown = () => getActiveTab(tabs())!.url
const kept = () => useKeptPages.getState().pages.map(({ url }) => url)

/** The tabs whose form has unsaved text. */
let written: string[] = []
/** The tabs whose form is being saved. */
let saving: string[] = []
/** What the person is asked, with the answer that discards the text. */
let asked: { url: string; discard: () => void }[] = []
const end: (() => void)[] = []
// The starting tab of workspace "w" shows "/w/issues", which later tests rely on as the first
// history entry.
beforeEach(() => {
  tabs().reset()
  tabs().switchWorkspace('w')
  ;[written, saving, asked] = [[], [], []]
  const show = () => {
    const url = shown()
    // The callbacks read `written` and `saving` when they are called, so a test can mark an
    // address as changed after its page was registered. The address itself is fixed at
    // registration, as each form belongs to one page.
    return registerText({
      isChanged: () => written.includes(url),
      isSaving: () => saving.includes(url),
      ask: (proceed) => {
        const discard = () => {
          // The text has to be gone before `proceed` runs. The next step may check for unsaved
          // text again, and would otherwise find the same text.
          written = written.filter((each) => each !== url)
          proceed()
        }
        asked.push({ url, discard })
      },
    })
  }
  let hide = show()
  end.push(
    guardKeptPages(),
    startTabCoordinator(createMemoryRouter([{ path: '*' }])),
    // Each page registers its own text.
    useTabStore.subscribe((state, before) => {
      const [now, last] = [getActiveTab(state), getActiveTab(before)]
      // Other changes of the store, such as a tab opened in the background, keep the current
      // registration. A new address in the same tab replaces it.
      if (now?.id === last?.id && now?.url === last?.url) return
      hide()
      hide = show()
    }),
    () => hide(),
  )
})
afterEach(() => end.splice(0).forEach((stop) => stop()))

const write = (url: string) => {
  tabs().openTab(url, '', { activate: true })
  written.push(url)
}

it('keeps pages with unsaved text until their tab is navigated or closed, which asks', () => {
  write('/w/docs')
  tabs().openTab('/w/inbox', '', { activate: true })
  write('/w/skills')
  tabs().openTab('/w/views', '', { activate: true })
  expect(kept()).toEqual(['/w/docs', '/w/skills'])
  const idOf = (wanted: string) => tabs().byWorkspace['w']!.tabs.find(({ url }) => url === wanted)!.id
  // The tab is in the background, so `closeTabs` shows it first and then asks. Only `discard` lets
  // the close go on, which drops its kept page.
  closeTabs('closeTab', idOf('/w/docs'))
  expect(asked).toMatchObject([{ url: '/w/docs' }])
  asked[0]!.discard()
  expect(kept()).toEqual(['/w/skills'])
  // Navigating a background tab changes its address, so it no longer matches the kept page and
  // that page is dropped.
  tabs().navigateSession(idOf('/w/skills'), '/w/agents')
  expect(kept()).toEqual([])
})

it('asks before it closes a tab whose form is being saved, because that can fail', () => {
  write('/w/docs')
  saving = ['/w/docs']
  closeTabs('closeTab', getActiveTab(tabs())!.id)
  expect(asked).toMatchObject([{ url: '/w/docs' }])
  expect(shown()).toBe('/w/docs')
})

it('also keeps pages with an open dialog or a focused text, and never asks about them', () => {
  const host = document.body.appendChild(document.createElement('div'))
  const comment = host.appendChild(document.createElement('textarea'))
  setActiveHost(host)
  end.push(() => (setActiveHost(null), host.remove()))
  tabs().openTab('/w/docs', '', { activate: true })
  comment.focus()
  tabs().openTab('/w/skills', '', { activate: true })
  comment.blur()
  host.dataset['dialog'] = ''
  tabs().openTab('/w/views', '', { activate: true })
  // An open dialog in a hidden host doesn't count, so "/w/views" isn't kept when the inbox opens.
  host.hidden = true
  tabs().openTab('/w/inbox', '', { activate: true })
  expect(kept()).toEqual(['/w/docs', '/w/skills'])
  expect(askBeforeDiscarding(vi.fn(), 'window')).toBe(false)
  expect(shown()).toBe('/w/inbox')
  host.hidden = false
  // The dialog is visible again, so each page that is left is kept: the inbox, then issues 1 to
  // 10. With docs and skills that makes 13, and the three oldest are dropped one at a time. Issue
  // 11 is still open and therefore not in the list.
  for (let id = 1; id <= 11; id += 1) tabs().openTab(`/w/issues/${id}`, '', { activate: true })
  // Only the latest ten, so that a day with many tabs doesn't use ever more memory.
  expect(kept()).toEqual(Array.from({ length: 10 }, (_, index) => `/w/issues/${index + 1}`))
})

it.each([
  { scope: 'window', pages: ['/w/agents', '/w/docs', '/w/views'] },
  // The open page can be a form that opens another workspace as soon as it is saved.
  { scope: 'workspace', pages: ['/w/docs', '/w/views'] },
] as const)('asks about $pages when the $scope is left while all forms are being saved', ({ scope, pages }) => {
  for (const page of ['docs', 'views', 'agents']) write(`/w/${page}`)
  saving = [...written]
  const leave = vi.fn()
  expect(askBeforeDiscarding(leave, scope)).toBe(true)
  // Each answer leads to the next question, so `leave` may run only after the last one.
  for (const [index, url] of pages.entries()) {
    expect(leave).not.toHaveBeenCalled()
    expect(asked[index]?.url).toBe(url)
    asked[index]!.discard()
  }
  expect(leave).toHaveBeenCalledOnce()
})

describe('a move within a tab', () => {
  const { push, replace, back, forward } = tabNavigation
  // The history is now issues, docs, settings, skills, with the settings open at index 2. Back and
  // Forward therefore both have a page to go to.
  beforeEach(() => {
    for (const page of ['docs', 'settings?tab=tokens', 'skills']) push(`/w/${page}`)
    back()
  })

  it.each([
    { way: 'a link', go: () => push('/w/inbox'), to: '/w/inbox' },
    { way: 'another tab of the settings', go: () => push('/w/settings?tab=labels'), to: '/w/settings?tab=labels' },
    { way: 'Back', go: back, to: '/w/docs' },
    { way: 'Forward', go: forward, to: '/w/skills' },
    { way: 'the history', go: () => tabs().goToHistoryIndex(0), to: '/w/issues' },
  ])('by $way asks before it discards text', ({ go, to }) => {
    written.push(shown())
    const before = getActiveTab(tabs())
    go()
    // The same object means that the move changed nothing in the tab. The second `go` shows that
    // an unanswered question doesn't block a later one.
    expect(getActiveTab(tabs())).toBe(before)
    go()
    asked.at(-1)!.discard()
    expect(shown()).toBe(to)
  })

  it('is free where nothing is discarded', () => {
    written.push(shown())
    push('/w/settings?tab=tokens&section=new#name')
    // The first push changed the address, and `written` is compared by address, so the text has to
    // be marked again for the new one.
    written.push(shown())
    replace('/w/settings?tab=members')
    expect(asked).toEqual([])
    expect(shown()).toBe('/w/settings?tab=members')
  })
})

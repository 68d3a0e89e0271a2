import { registerText } from '@quorvel/ui/lib/typed-text.ts'
import { createMemoryRouter } from 'react-router'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { getActiveTab, useTabStore } from '../store/tab-store.ts'
import { closeTabs, useKeptPages } from './kept-pages.ts'
import { startTabCoordinator } from './tab-coordinator.ts'

const tabs = () => useTabStore.getState()
const shown = () => getActiveTab(tabs())!.url
const kept = () => useKeptPages.getState().pages.map(({ url }) => url)

/** The tabs whose form has unsaved text. */
let written: string[] = []
/** What the person is asked, with the answer that discards the text. */
let asked: { url: string; discard: () => void }[] = []
const end: (() => void)[] = []
beforeEach(() => {
  tabs().reset()
  tabs().switchWorkspace('w')
  ;[written, asked] = [[], []]
  const show = () => {
    const url = shown()
    return registerText({
      isChanged: () => written.includes(url),
      ask: (discard) => void asked.push({ url, discard }),
    })
  }
  let hide = show()
  end.push(
    startTabCoordinator(createMemoryRouter([{ path: '*' }])),
    // Each page registers its own text.
    useTabStore.subscribe((state, before) => {
      if (getActiveTab(state)?.id === getActiveTab(before)?.id) return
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
  closeTabs('closeTab', idOf('/w/docs'))
  expect(asked).toMatchObject([{ url: '/w/docs' }])
  asked[0]!.discard()
  expect(kept()).toEqual(['/w/skills'])
  tabs().navigateSession(idOf('/w/skills'), '/w/agents')
  expect(kept()).toEqual([])
})

it('asks about the first of six, and goes on to the wanted tab', async () => {
  for (const page of ['docs', 'skills', 'views', 'agents', 'squads', 'usage']) write(`/w/${page}`)
  expect(asked).toEqual([])
  tabs().openTab('/w/inbox', '', { activate: true })
  await vi.waitFor(() => expect(asked).toMatchObject([{ url: '/w/docs' }]))
  asked[0]!.discard()
  expect(shown()).toBe('/w/inbox')
  expect(kept()).toHaveLength(5)
})

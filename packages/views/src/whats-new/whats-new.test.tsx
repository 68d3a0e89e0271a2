/*
 * Runs the release news in a real browser: opening the panel, following its buttons, storing the
 * seen version and drawing the pictures. `signIn` installs a fake request and a small session
 * store, which `become` then writes and `seen` reads. The cache client, the `push` mock and the
 * search store are shared by the whole file, so what one step leaves in them is still there for
 * the next.
 */
import '@quorvel/ui/styles.css'
import { type AuthState, registerAuthStore, useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { I18nProvider } from '@quorvel/core/i18n/i18n-provider.tsx'
import { useFakeApi } from '@quorvel/core/issues/testing/fake-api.ts'
import english from '@quorvel/core/locales/en.ts'
import type { User } from '@quorvel/core/types/user.ts'
import type { ReactNode } from 'react'
import { expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { createStore } from 'zustand'
import { useSearchStore } from '../search/search-store.ts'
import { stillNavigation } from '../testing/still-navigation.ts'
import { testCache } from '../testing/test-cache.ts'
import { WindowProviders } from '../testing/window-providers.tsx'
import { HighlightActionButton } from './highlight-action-button.tsx'
import { HeroFrame } from './pictures/hero-frame.tsx'
import { WHATS_NEW_RELEASES } from './releases.ts'
import { markWhatsNewSeen } from './use-whats-new.ts'
import { useWhatsNewMenuPanel, WhatsNewMenuPanel } from './whats-new-menu-panel.tsx'

/**
 * Relies on the releases being listed newest first, and on there being at least two. The cast only
 * satisfies the type checker.
 */
const [newest, former] = WHATS_NEW_RELEASES.map(({ version }) => version) as [string, string]
const person = { id: 'me', email: 'mira@team.example', name: 'Mira', created_at: '2020-01-01T00:00:00Z' }

const client = testCache()
const push = vi.fn()
const navigation = stillNavigation({ push })
const wrapper = ({ children }: { children: ReactNode }) => (
  <WindowProviders client={client} navigation={navigation} slug="home">
    {children}
  </WindowProviders>
)

/**
 * Call this before `become` or `seen`, which use the store registered here. That store has just
 * `user` and `setUser`, hence the cast.
 */
function signIn(whats_new_seen_version: string | null, markSeen: (version: string) => Promise<unknown>) {
  useFakeApi({ markWhatsNewSeen: markSeen })
  const user: User = { ...person, whats_new_seen_version }
  const session = createStore<Pick<AuthState, 'user' | 'setUser'>>()((set) => ({
    user,
    setUser: (next) => set({ user: next }),
  }))
  registerAuthStore(session as never)
}

/**
 * Builds on `person`, not on the current user, so a seen version that isn't passed again is
 * dropped.
 */
const become = (fields: Partial<User>) => useAuthStore.getState().setUser({ ...person, ...fields })
const seen = () => useAuthStore.getState().user?.whats_new_seen_version

/**
 * On the first render the button isn't in the document yet, so the anchor is null. A later render
 * finds it.
 */
function HelpMenu() {
  const panel = useWhatsNewMenuPanel()
  return (
    <>
      <button type="button" id="help" onClick={panel.show}>
        Help {panel.newestUnread}
      </button>
      <WhatsNewMenuPanel panel={panel} anchor={document.querySelector('#help')} />
    </>
  )
}

it('marks a release as new in the panel that opens, and only there', async () => {
  const mark = vi.fn(async (version: string) => ({ id: 'me', whats_new_seen_version: version }))
  // With the former release already seen, the newest is the one left unread.
  signIn(former, mark)
  await page.viewport(900, 700)
  await render(<HelpMenu />, { wrapper })
  await page.getByRole('button', { name: `Help ${newest}` }).click()
  const section = page.getByRole('region', { name: `v${newest}` })
  await expect.element(section.getByText('New', { exact: true })).toBeVisible()
  await expect
    .element(page.getByRole('region', { name: `v${former}` }).getByText('New', { exact: true }))
    .not.toBeInTheDocument()
  // One call with the version as its sole argument, made on opening, before any button inside the
  // panel is pressed.
  expect(mark.mock.calls).toEqual([[newest]])

  await page.getByRole('button', { name: 'Try it' }).click()
  await expect.element(section).not.toBeInTheDocument()
  expect(useSearchStore.getState().open).toBe(true)
  // The search store outlives the panel, so it has to be closed by hand before the menu is used
  // again.
  useSearchStore.getState().setOpen(false)

  await page.getByRole('button', { name: 'Help' }).click()
  await expect.element(section).toBeVisible()
  await expect.element(section.getByText('New', { exact: true })).not.toBeInTheDocument()
  // Opening the panel a second time must not send another request.
  expect(mark).toHaveBeenCalledOnce()

  await section.getByRole('button', { name: 'Open' }).first().click()
  expect(push).toHaveBeenCalledWith('/home/issues')
})

it('takes a mark back that the server refused, unless a newer one or somebody else came meanwhile', async () => {
  // Holds the callbacks of the latest request, so the test decides when and how the server
  // answers. The initial ones do nothing: `markWhatsNewSeen` must have sent its request by the
  // time it returns, or the awaited promise would never settle.
  let answer = { resolve: (_user: Partial<User>) => {}, reject: (_error: Error) => {} }
  signIn(null, () => new Promise((resolve, reject) => (answer = { resolve, reject })))

  const refused = markWhatsNewSeen('1.0.0')
  // The version counts as seen at once, while the request is still open. The refusal then restores
  // the previous value, null.
  expect(seen()).toBe('1.0.0')
  answer.reject(new Error('Offline'))
  await expect(refused).rejects.toThrow('Offline')
  expect(seen()).toBeNull()

  const outrun = markWhatsNewSeen('1.0.0')
  // 2.0.0 arrives while 1.0.0 is pending, so undoing 1.0.0 must not bring back the older null.
  become({ whats_new_seen_version: '2.0.0' })
  answer.reject(new Error('Offline'))
  await expect(outrun).rejects.toThrow('Offline')
  expect(seen()).toBe('2.0.0')

  const late = markWhatsNewSeen('3.0.0')
  // The answer belongs to `me`, but `priya` is signed in when it arrives, so neither 3.0.0 nor
  // 4.0.0 may reach her.
  become({ id: 'priya', whats_new_seen_version: null })
  answer.resolve({ id: 'me', whats_new_seen_version: '4.0.0' })
  await late
  expect(seen()).toBeNull()
})

it('links to the theme guide in the language of the user', async () => {
  const themes = WHATS_NEW_RELEASES.flatMap(({ highlights }) => highlights).find(({ id }) => id === 'themes')!
  // English texts under the `fr` locale are enough, because the link depends on the locale and not
  // on the translations.
  await render(
    <I18nProvider locale="fr" resources={{ fr: english }}>
      <HighlightActionButton action={themes.action!} onDone={() => {}} />
    </I18nProvider>,
    { wrapper },
  )
  await expect.element(page.getByRole('link')).toHaveAttribute('href', expect.stringMatching(/\/fr$/))
})

it('draws the picture of every highlight', async () => {
  const heroes = WHATS_NEW_RELEASES.flatMap(({ highlights }) => highlights.flatMap(({ hero }) => hero ?? []))
  await page.viewport(800, 1400)
  await render(
    <div className="grid w-[780px] grid-cols-2 gap-2">
      {heroes.map((hero, index) => (
        <HeroFrame key={index} hero={hero} />
      ))}
    </div>,
    { wrapper },
  )
  const frames = [...document.querySelectorAll('[inert]')]
  // The elements are collected once, but their text is read again on each attempt, so pictures may
  // fill in late.
  await vi.waitFor(() => expect(frames.every((frame) => frame.textContent)).toBe(true))
  // If a translation is missing, its key appears instead. No such key may be visible.
  expect(frames.map((frame) => frame.textContent).join(' ')).not.toMatch(/[a-z]+_?[a-z]*\.[a-z_]+\.[a-z_]+/)
})

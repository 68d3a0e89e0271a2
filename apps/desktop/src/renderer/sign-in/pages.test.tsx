/*
 * Runs the sign-in and recovery pages in a browser against a fake fetch and a stubbed desktopAPI,
 * and checks the visible page, the auth store, localStorage and the request bodies. A test first
 * changes the stored token or the entries in answers where it needs to, then calls open, because
 * the page starts its requests as soon as it renders. The draft store and localStorage outlive a
 * rendered page, so they are reset before each test.
 */
import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { takePendingBrowserSignIn } from '@quorvel/core/auth/pending-browser-sign-in.ts'
import { resetSignInDraft } from '@quorvel/core/auth/sign-in-draft.ts'
import { configStore } from '@quorvel/core/config/config-store.ts'
import type { DesktopAPI, RuntimeConfig } from '@quorvel/core/desktop/bridge.ts'
import { loadTexts } from '@quorvel/core/locales/load-texts.ts'
import { CoreProvider } from '@quorvel/core/start/core-provider.tsx'
import { useState } from 'react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { render } from 'vitest-browser-react'
import { page, userEvent } from 'vitest/browser'
import { SERVER_URL_KEY } from '../../shared/runtime-config.ts'
import '../app.css'
import { DesktopAuthRecoveryPage } from './auth-recovery-page.tsx'
import { DesktopLoginPage } from './login-page.tsx'

// Silences the log lines of each request.
vi.mock(import('@quorvel/core/logger.ts'), async (load) => {
  // The rest of the module stays real; only createLogger is replaced, by one that returns the
  // module's own silent logger.
  const original = await load()
  return { ...original, createLogger: () => original.noopLogger }
})

/**
 * The tests find buttons, labels and messages by their English wording, so a change to those texts
 * can break them.
 */
const texts = await loadTexts('en')
const ann = { id: 'ann', email: 'ann@work.example', name: 'Ann' }
const json = (body: unknown, status = 200) => new Response(JSON.stringify(body), { status })

/** The fake server's responses by path, and the requests it received. */
let answers: Record<string, () => Response | Promise<Response>>
/**
 * Holds only requests with a string body, in the order they were sent. Requests without one, such
 * as the load of the configuration, don't appear, so a test can compare the whole list.
 */
let sent: [path: string, body: unknown][]
const openExternal = vi.fn<DesktopAPI['openExternal']>(() => Promise.resolve())
let servers = 0

/** Builds the page as the application does: a change of server creates a new CoreProvider. */
function Window({ first, Page }: { first: RuntimeConfig; Page: typeof DesktopLoginPage }) {
  // The address is the provider's key, so a different one also remounts the page and discards its
  // component state. What has to survive the move, such as the typed email, must live in a store.
  const [runtimeConfig, setRuntimeConfig] = useState(first)
  return (
    <CoreProvider key={runtimeConfig.apiUrl} apiBaseUrl={runtimeConfig.apiUrl} resources={texts}>
      <Page {...{ runtimeConfig }} onServerConfigChange={async (next) => setRuntimeConfig(next)} />
    </CoreProvider>
  )
}

async function open(Page: typeof DesktopLoginPage) {
  servers += 1
  const apiUrl = `http://server-${servers}.localhost`
  const first: RuntimeConfig = {
    schemaVersion: 1,
    apiUrl,
    wsUrl: `ws://server-${servers}.localhost/ws`,
    appUrl: apiUrl,
  }
  // Must be in place before the render. This configuration is also the default server, which the
  // panel shows as placeholder and returns to on "Restore default".
  vi.stubGlobal('desktopAPI', {
    openExternal,
    // With no sealing available, a new token is stored as plain text, which lets a test compare
    // it. A stored token that is already sealed can't be opened.
    sealSecret: () => null,
    openSecret: () => null,
    runtimeConfig: { ok: true, config: first },
  })
  await render(<Window {...{ first, Page }} />)
  return apiUrl
}

/**
 * Without exact, a name would also match as part of a longer one, so "Close" would find "Close
 * window".
 */
const button = (name: string) => page.getByRole('button', { name, exact: true })
/**
 * The keys go to whichever element has the focus. Tests that type without clicking a field first
 * therefore also prove that the page moved the focus there.
 */
const type = (keys: string) => userEvent.keyboard(keys)

beforeEach(() => {
  localStorage.clear()
  resetSignInDraft()
  openExternal.mockClear()
  sent = []
  // Built anew for each test, so a replaced answer doesn't leak into the next one.
  answers = {
    '/api/config': () => json({}),
    '/api/auth/send-code': () => json({}),
    '/api/auth/verify-code': () => json({ token: 'token', user: ann }),
    '/api/auth/password': () => json({ token: 'token', user: ann }),
    '/api/workspaces': () => json([]),
    '/api/me': () => json(ann),
  }
  // Answers by path alone and ignores the host, so the same answers serve each test's server. A
  // path that isn't listed makes the call throw inside this async function, which the page sees as
  // a rejected fetch.
  vi.stubGlobal('fetch', async (address: string, { body }: RequestInit) => {
    const { pathname } = new URL(address)
    if (typeof body === 'string') sent.push([pathname, JSON.parse(body)])
    return answers[pathname]!()
  })
})
afterEach(() => vi.unstubAllGlobals())

it('signs in with a mailed code by keyboard alone', async () => {
  await open(DesktopLoginPage)
  await expect.element(page.getByLabelText('Work email')).toHaveFocus()
  await type('ann@work.example{Enter}')
  await expect.element(page.getByRole('textbox', { name: 'Sign-in code' })).toHaveFocus()
  // There is no Enter here: the sixth digit sends the code by itself.
  await type('123456')
  await vi.waitFor(() => expect(useAuthStore.getState().user).toMatchObject(ann))
  expect(sent).toEqual([
    ['/api/auth/send-code', { email: 'ann@work.example' }],
    ['/api/auth/verify-code', { email: 'ann@work.example', code: '123456' }],
  ])
})

// The cases differ in how the request fails: an error status, a rejected fetch, or a successful
// status whose body isn't JSON. Each has its own sentence, and both fields must keep their text.
it.each([
  { when: 'the password is wrong', answer: () => json({ error: 'wrong' }, 401), says: /Check the email and the pass/ },
  { when: 'there is no network', answer: () => Promise.reject(new TypeError()), says: /Could not reach the server/ },
  { when: 'the server fails', answer: () => json({}, 502), says: /the server has a problem/ },
  { when: 'it was tried too often', answer: () => json({}, 429), says: /Too many tries/ },
  { when: 'something else answers', answer: () => new Response('<html>'), says: /Could not find Quorvel at this/ },
])('says one sentence and keeps what was typed when $when', async ({ answer, says }) => {
  answers['/api/auth/password'] = answer
  await open(DesktopLoginPage)
  await type('ann@work.example')
  await button('Use a password').click()
  await type('secret{Enter}')
  await expect.element(page.getByRole('alert')).toHaveTextContent(says)
  await expect.element(page.getByLabelText('Work email')).toHaveValue('ann@work.example')
  await expect.element(page.getByLabelText('Password')).toHaveValue('secret')
  expect(useAuthStore.getState().user).toBeNull()
})

it('says why somebody has to sign in again after the server ended their session', async () => {
  // The token has to be stored before the page opens, because the session is checked at the start.
  // The 401 then counts as an ended session, not as a first visit.
  localStorage.setItem('quorvel_token', 'token')
  answers['/api/me'] = () => json({ error: 'expired' }, 401)
  await open(DesktopLoginPage)
  await expect.element(page.getByText(/Your session has ended/)).toBeVisible()
})

it('says that the keychain is locked if the session is still stored but cannot be read', async () => {
  // The answer is the same 401 as for an ended session. Only the sealed token, which the stubbed
  // openSecret can't open, makes the page blame the keychain.
  localStorage.setItem('quorvel_token', 'sealed:secret')
  answers['/api/me'] = () => json({ error: 'expired' }, 401)
  await open(DesktopLoginPage)
  await expect.element(page.getByText(/Could not open the keychain/)).toBeVisible()
})

it('keeps a refused code to be mended or typed over', async () => {
  answers['/api/auth/verify-code'] = () => json({ error: 'wrong' }, 400)
  await open(DesktopLoginPage)
  await type('ann@work.example{Enter}')
  await expect.element(page.getByRole('textbox', { name: 'Sign-in code' })).toHaveFocus()
  await type('123456')
  await expect.element(page.getByRole('alert')).toHaveTextContent(/Could not sign in with this code/)
  // After a refusal, typing starts again at the first digit, so six new digits replace 123456 and
  // are sent at once.
  await type('222222')
  await expect.poll(() => sent.at(-1)?.[1]).toMatchObject({ code: '222222' })
  await expect.element(page.getByRole('alert')).toHaveTextContent(/Could not sign in with this code/)
  answers['/api/auth/verify-code'] = () => json({ token: 'token', user: ann })
  // The 9 replaces only the first digit of the refused 222222, and Enter sends the mended code
  // 922222.
  await type('9{Enter}')
  await vi.waitFor(() => expect(useAuthStore.getState().user).toMatchObject(ann))
  expect(sent.at(-1)).toEqual(['/api/auth/verify-code', { email: 'ann@work.example', code: '922222' }])
})

it('lets somebody go on typing after an early Enter, and after a step back', async () => {
  await open(DesktopLoginPage)
  await type('ann@work.exampl{Enter}')
  await expect.element(page.getByRole('textbox', { name: 'Sign-in code' })).toHaveFocus()
  await button('Use another email').click()
  await expect.element(page.getByLabelText('Work email')).toHaveFocus()
  await type('e{Enter}')
  await expect.element(page.getByRole('textbox', { name: 'Sign-in code' })).toHaveFocus()
  await type('12345{Enter}')
  await expect.element(page.getByRole('alert')).toHaveTextContent('Enter all six digits')
  // The early Enter left 12345 in place. The sixth digit completes it to 123456 and sends it.
  await type('6')
  await vi.waitFor(() => expect(useAuthStore.getState().user).toMatchObject(ann))
  expect(sent.at(-1)).toEqual(['/api/auth/verify-code', { email: 'ann@work.example', code: '123456' }])
})

it('goes on in the browser, and expects the link that comes back', async () => {
  answers['/api/config'] = () =>
    json({
      oidc_enabled: true,
      dingtalk_client_id: 'client',
      dingtalk_authorize_url: 'https://login.example/auth?corp=1',
    })
  const server = await open(DesktopLoginPage)
  await button('Continue with DingTalk').click()
  // The configuration names no redirect address, so the expected one is built from the server's
  // own address.
  const redirect = encodeURIComponent(`${server}/auth/dingtalk/callback`)
  // The authorize address already has a query, so the parameters must be appended with "&" after
  // corp=1. The scope is the fallback "openid", and the colon in the state is encoded as %3A.
  expect(openExternal).toHaveBeenLastCalledWith(
    `https://login.example/auth?corp=1&client_id=client&redirect_uri=${redirect}&response_type=code&scope=openid&prompt=consent&state=platform%3Adesktop`,
  )
  // Taking the pending sign-in also clears it. The next click has to set it again, and the final
  // check expects false because the pasted link has used it up.
  expect(takePendingBrowserSignIn()).toBe(true)
  await button('Continue with single sign-on').click()
  expect(openExternal).toHaveBeenLastCalledWith(`${server}/auth/oidc/start?platform=desktop`)
  await expect.element(page.getByText(/Continue in your browser/)).toBeVisible()

  // The system doesn't open the link, so it is pasted.
  const link = page.getByLabelText('Or paste the sign-in link from the browser')
  // This is a valid address but carries no token, so it is refused without a request.
  await userEvent.fill(link, `${server}/auth/oidc/start`)
  await expect.element(page.getByRole('alert')).toHaveTextContent(/Could not sign in with this link/)
  // The spaces around the link check that it is trimmed, as pasted text often has some.
  await userEvent.fill(link, ' quorvel://auth/callback?token=from-browser ')
  await vi.waitFor(() => expect(useAuthStore.getState().user).toMatchObject(ann))
  expect([localStorage.getItem('quorvel_token'), takePendingBrowserSignIn()]).toEqual(['from-browser', false])
})

it('finds out about the browser sign-in once the server is back', async () => {
  let isAway = true
  answers['/api/config'] = () => (isAway ? json({}, 503) : json({ oidc_enabled: true }))
  await open(DesktopLoginPage)
  // Waits for the failure before the server comes back. Otherwise the first request might already
  // succeed, and the retry would go untested.
  await vi.waitFor(() => expect(configStore.getState().daemonConfigStatus).toBe('error'))
  isAway = false
  // The event makes the core load its configuration again. Once that is ready, the sign-in hook
  // repeats its own request and the button appears.
  window.dispatchEvent(new Event('online'))
  await expect.element(button('Continue with single sign-on')).toBeVisible()
})

it('offers no browser sign-in that the server has not set up', async () => {
  answers['/api/config'] = () => json({ dingtalk_client_id: 'client', dingtalk_authorize_url: '' })
  await open(DesktopLoginPage)
  await vi.waitFor(() => expect(useAuthStore.getState().status).toBe('unauthenticated'))
  await expect.element(button('Continue with DingTalk')).not.toBeInTheDocument()
})

it('moves to another server and back, and keeps the email that was typed', async () => {
  const server = await open(DesktopLoginPage)
  await type('ann@work.example')
  const address = page.getByLabelText('Server address')

  await button('Change').click()
  await userEvent.fill(address, '   ')
  await expect.element(button('Save server')).toBeDisabled()
  // The text isn't blank, so it can be submitted, but it can't be read as a server address.
  // Nothing is stored, because the address is parsed before it is saved.
  await userEvent.fill(address, 'nowhere')
  await type('{Enter}')
  await expect.element(page.getByRole('alert')).toHaveTextContent(/Could not use this address/)
  expect(localStorage.getItem(SERVER_URL_KEY)).toBeNull()
  await button('Close').click()
  await button('Change').click()
  await expect.element(address).toHaveValue(server)

  await userEvent.fill(address, 'https://other.localhost/quorvel/')
  await type('{Enter}')
  await expect.element(page.getByText('Server changed. Sign in again.')).toBeVisible()
  await expect.element(page.getByText('other.localhost/quorvel')).toBeVisible()
  await expect.element(page.getByLabelText('Work email')).toHaveValue('ann@work.example')
  await expect.element(page.getByLabelText('Work email')).toHaveFocus()
  expect(localStorage.getItem(SERVER_URL_KEY)).toBe('https://other.localhost/quorvel')

  await button('Change').click()
  await button('Restore default').click()
  await expect.element(page.getByText(server)).toBeVisible()
  expect(localStorage.getItem(SERVER_URL_KEY)).toBeNull()
})

it('lets nobody be held by a server that never answers', async () => {
  localStorage.setItem('quorvel_token', 'token')
  // A 503 says nothing about the session, so the store goes to "recovering" and keeps the token,
  // unlike after a 401.
  answers['/api/me'] = () => json({}, 503)
  await open((server) => <DesktopAuthRecoveryPage server={server} />)
  await vi.waitFor(() => expect(useAuthStore.getState().status).toBe('recovering'))
  await expect.element(button('Change')).toBeVisible()

  answers['/api/me'] = () => json(ann)
  await button('Try again').click()
  await vi.waitFor(() => expect(useAuthStore.getState().status).toBe('authenticated'))

  await button('Sign out').click()
  expect(useAuthStore.getState().status).toBe('authenticated')
  // The button on the page and the one in the dialog have the same name, so the search is limited
  // to the dialog. The first click must change nothing but open it.
  await page.getByRole('alertdialog').getByRole('button', { name: 'Sign out' }).click()
  expect(useAuthStore.getState().status).toBe('unauthenticated')
  expect(localStorage.getItem('quorvel_token')).toBeNull()
})

it('offers neither a sign-out nor another server in an issue window, because the main window would keep both', async () => {
  localStorage.setItem('quorvel_token', 'token')
  answers['/api/me'] = () => json({}, 503)
  await open(() => <DesktopAuthRecoveryPage />)
  await expect.element(button('Close window')).toBeVisible()
  // The two are the retry and "Close window", which rules out the buttons for signing out and
  // changing the server.
  expect(page.getByRole('button').elements()).toHaveLength(2)
})

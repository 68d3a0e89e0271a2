import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { render, renderHook } from 'vitest-browser-react'
import { configStore } from '../config/config-store.ts'
import { registerDraftCleanup } from '../drafts/draft-cleanup.ts'
import { readSourceBackfillDismissCount, useSourceBackfillDismissCount } from '../onboarding/source-backfill.ts'
import { CoreProvider } from '../start/core-provider.tsx'
import { getCurrentSlug, setCurrentWorkspace } from '../platform/workspace-identity.ts'
import { useAuthStore } from './auth-store.ts'
import { useLogout } from './use-logout.ts'

// Silences the logger, which writes two lines for each request.
vi.mock(import('../logger.ts'), async (load) => {
  const original = await load()
  return { ...original, createLogger: () => original.noopLogger }
})

const TOKEN = 'quorvel_token'
const DRAFT = 'quorvel_issue_draft:acme'
const users: Record<string, object> = {
  'token-of-ann': { id: 'ann', email: 'ann@example.test', name: 'Ann' },
  'token-of-bob': { id: 'bob', email: 'bob@example.test', name: 'Bob' },
}

/** The fake server. `users` maps tokens to users, and `faults` are returned first, in order. */
let asked: string[]
let faults: ((signal: AbortSignal | null) => Response | Promise<Response>)[]
let servers = 0

const json = (body: unknown, status = 200) => new Response(JSON.stringify(body), { status })

async function answer(address: string, { headers, signal }: { headers: Headers; signal: AbortSignal | null }) {
  const path = new URL(address).pathname
  asked.push(path)
  if (path === '/api/config') return json({ server_version: '1.2.3' })
  const fault = path === '/api/me' ? faults.shift() : undefined
  if (fault) return fault(signal)
  const user = users[headers.get('Authorization')?.slice('Bearer '.length) ?? '']
  if (!user) return json({ error: 'no session' }, 401)
  return json(path === '/api/workspaces' ? [{ id: '1', slug: 'acme', name: 'Acme' }] : user)
}

/** Renders a page that is connected to its own server and signed in with the given token. */
async function openPage(token?: string) {
  if (token) localStorage.setItem(TOKEN, token)
  const callbacks = { onLogout: vi.fn<() => void>(), onSessionExpired: vi.fn<() => void>() }
  let signOut = () => {}
  const Screen = () => {
    signOut = useLogout()
    return useAuthStore((state) => `${state.status} ${state.user?.name ?? 'nobody'}`)
  }
  servers += 1
  const page = await render(
    <CoreProvider apiBaseUrl={`http://server-${servers}.localhost`} {...callbacks}>
      <Screen />
    </CoreProvider>,
  )
  return {
    ...callbacks,
    signOut: () => signOut(),
    unmount: () => page.unmount(),
    shows: (text: string) => expect.element(page.getByText(text)).toBeVisible(),
  }
}

/** Fakes the desktop application, and returns the recordings of dictations that it stores. */
function storeRecordings(): string[] {
  const recordings = ['my dictation']
  const clear = async () => void recordings.splice(0)
  vi.stubGlobal('desktopAPI', { sealSecret: () => null, openSecret: () => null, voice: { history: { clear } } })
  return recordings
}

beforeEach(() => {
  asked = []
  faults = []
  localStorage.clear()
  vi.stubGlobal('fetch', answer)
  registerDraftCleanup({ storageKey: 'quorvel_issue_draft', workspaceScoped: true, resetInMemory: () => {} })
})
afterEach(() => vi.unstubAllGlobals())

it('asks nobody who it is without a stored session', async () => {
  const page = await openPage()
  await page.shows('unauthenticated nobody')
  expect(useAuthStore.getState().expired).toBe(false)
  await vi.waitFor(() => expect(configStore.getState().serverVersion).toBe('1.2.3'))
  expect(asked).toEqual(['/api/config'])
})

it('ends a session that the server refuses, once', async () => {
  const page = await openPage('token-of-nobody')
  await page.shows('unauthenticated nobody')
  expect(useAuthStore.getState().expired).toBe(true)
  expect(localStorage.getItem(TOKEN)).toBeNull()
  useAuthStore.getState().sessionExpired()
  expect(page.onSessionExpired).toHaveBeenCalledTimes(1)
  expect(page.onLogout).not.toHaveBeenCalled()
})

it.each([
  { next: 'ann', resets: 0 },
  { next: 'bob', resets: 1 },
])(
  'keeps a session and its tabs while the keychain is locked; they are reset $resets times for $next',
  async ({ next, resets }) => {
    const signedIn = await openPage('token-of-ann')
    await signedIn.shows('authenticated Ann')
    await signedIn.unmount()

    vi.stubGlobal('desktopAPI', { sealSecret: () => null, openSecret: () => null })
    localStorage.setItem(TOKEN, 'sealed:token-of-ann')
    const page = await openPage()
    await page.shows('unauthenticated nobody')
    // A wrong sign-in code also causes a 401.
    useAuthStore.getState().sessionExpired()
    expect(localStorage.getItem(TOKEN)).toBe('sealed:token-of-ann')
    expect(page.onSessionExpired).not.toHaveBeenCalled()

    await useAuthStore.getState().loginWithToken(`token-of-${next}`, () => false)
    expect(page.onSessionExpired).toHaveBeenCalledTimes(resets)
  },
)

it('follows a sign-in in another window after a start with a locked keychain', async () => {
  vi.stubGlobal('desktopAPI', { sealSecret: () => null, openSecret: () => null })
  localStorage.setItem(TOKEN, 'sealed:token-of-ann')
  const page = await openPage()
  await page.shows('unauthenticated nobody')
  window.dispatchEvent(new Event('focus'))
  await page.shows('unauthenticated nobody')
  localStorage.setItem(TOKEN, 'token-of-ann')
  window.dispatchEvent(new Event('focus'))
  await page.shows('authenticated Ann')
  expect(useAuthStore.getState().user?.id).toBe('ann')
})

it('waits for a server that is away, and asks once more for many signs of a network', async () => {
  faults = [
    () => Promise.reject(new TypeError('no network')),
    async () => {
      for (let time = 0; time < 2; time += 1) window.dispatchEvent(new Event('online'))
      return json({}, 502)
    },
  ]
  const page = await openPage('token-of-ann')
  await page.shows('recovering nobody')
  window.dispatchEvent(new Event('online'))
  await page.shows('authenticated Ann')
  expect(asked.filter((path) => path === '/api/me')).toHaveLength(3)
  expect(localStorage.getItem(TOKEN)).toBe('token-of-ann')
})

it('does not wait for ever for a server that takes the question and says nothing', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  faults = [
    (signal) => new Promise((_, reject) => signal?.addEventListener('abort', () => reject(signal.reason as Error))),
  ]
  const page = await openPage('token-of-ann')
  // The time limit starts with the request.
  await expect.poll(() => asked).toContain('/api/me')
  await vi.advanceTimersByTimeAsync(30_000)
  await page.shows('recovering nobody')
  await vi.advanceTimersByTimeAsync(1000)
  await page.shows('authenticated Ann')
  expect(asked.filter((path) => path === '/api/me')).toHaveLength(2)
})

it('is not signed out by a late refusal of a token that was replaced', async () => {
  const page = await openPage('token-of-ann')
  await page.shows('authenticated Ann')
  let refuse = () => {}
  faults = [() => new Promise((resolve) => (refuse = () => resolve(json({}, 401))))]
  const late = useAuthStore.getState().refreshMe()
  await expect.poll(() => faults).toEqual([])
  localStorage.setItem(TOKEN, 'token-of-bob')
  refuse()
  await expect(late).rejects.toMatchObject({ status: 401 })
  expect(localStorage.getItem(TOKEN)).toBe('token-of-bob')
  expect(useAuthStore.getState().status).toBe('authenticated')
})

it.each([
  { next: 'bob', drafts: null, found: 0 },
  { next: 'ann', drafts: 'unsent words', found: 1 },
])('keeps unsent words after a lost session for their writer: $next finds $drafts', async ({ next, drafts, found }) => {
  const recordings = storeRecordings()
  const page = await openPage('token-of-ann')
  await page.shows('authenticated Ann')
  localStorage.setItem(DRAFT, 'unsent words')
  useAuthStore.getState().sessionExpired()
  await page.shows('unauthenticated nobody')
  expect(localStorage.getItem(DRAFT)).toBe('unsent words')
  expect(recordings).toHaveLength(1)

  await useAuthStore.getState().loginWithToken(`token-of-${next}`, () => false)
  expect(localStorage.getItem(DRAFT)).toBe(drafts)
  expect(recordings).toHaveLength(found)
})

it('leaves nothing behind after a sign-out', async () => {
  const recordings = storeRecordings()
  const page = await openPage('token-of-ann')
  await page.shows('authenticated Ann')
  await vi.waitFor(() => expect(asked).toContain('/api/workspaces'))
  setCurrentWorkspace('acme', '1')
  // The last key belongs to a workspace that isn't in the list, and to a store that hasn't been loaded.
  const ofNoWorkspace = ['quorvel_inbox_filters', 'quorvel_feedback_draft']
  for (const key of [DRAFT, ...ofNoWorkspace, 'quorvel_some_view:acme', 'quorvel_comment_drafts:left-long-ago'])
    localStorage.setItem(key, 'of Ann')
  page.signOut()
  await page.shows('unauthenticated nobody')
  expect(Object.keys(localStorage)).toEqual([])
  expect(recordings).toEqual([])
  expect(getCurrentSlug()).toBeNull()
  expect(page.onLogout).toHaveBeenCalledTimes(1)
})

it('still knows after a sign-out how often somebody has closed the survey', async () => {
  const page = await openPage('token-of-ann')
  await page.shows('authenticated Ann')
  const survey = await renderHook(() => useSourceBackfillDismissCount('ann'))
  survey.result.current[1]()
  page.signOut()
  await page.shows('unauthenticated nobody')
  expect(readSourceBackfillDismissCount('ann')).toBe(1)
})

it('signs in with a token from elsewhere only when it is good and the signed-in person agrees', async () => {
  const page = await openPage('token-of-ann')
  await page.shows('authenticated Ann')
  localStorage.setItem(DRAFT, 'of Ann')
  const loginWithToken = (token: string) => useAuthStore.getState().loginWithToken(token, mayReplace)
  const mayReplace = vi.fn<(next: object, current: object) => boolean>(() => false)

  await expect(loginWithToken('token-of-nobody')).rejects.toMatchObject({ status: 401 })
  expect(await loginWithToken('token-of-bob')).toMatchObject({ id: 'ann' })
  expect([localStorage.getItem(TOKEN), localStorage.getItem(DRAFT)]).toEqual(['token-of-ann', 'of Ann'])
  expect(mayReplace.mock.calls).toEqual([[users['token-of-bob'], users['token-of-ann']]])

  mayReplace.mockReturnValue(true)
  expect(await loginWithToken('token-of-bob')).toMatchObject({ id: 'bob' })
  await page.shows('authenticated Bob')
  expect([localStorage.getItem(TOKEN), localStorage.getItem(DRAFT)]).toEqual(['token-of-bob', null])
})

it('forgets what the last server announced', async () => {
  await openPage()
  await vi.waitFor(() => expect(configStore.getState().serverVersion).toBe('1.2.3'))
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('no network')))
  await openPage()
  expect(configStore.getState().serverVersion).toBe('')
})

it('takes over what was changed in another window when this one gets the focus', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  const page = await openPage('token-of-ann')
  await page.shows('authenticated Ann')
  const { user } = useAuthStore.getState()
  await useAuthStore.getState().refreshMe()
  expect(useAuthStore.getState().user).toBe(user)

  const ann = users['token-of-ann']!
  onTestFinished(() => void (users['token-of-ann'] = ann))
  users['token-of-ann'] = { ...ann, name: 'Anna' }
  vi.setSystemTime(Date.now() + 60_000)
  window.dispatchEvent(new Event('focus'))
  await page.shows('authenticated Anna')
})

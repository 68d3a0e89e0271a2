/*
 * Renders the provider in a real browser with a fake WebSocket class that records every
 * connection. The tests act as the server by sending frames through these sockets, and change the
 * user, role or workspace to see which connections are opened and closed. `Screen` shows the
 * connection status and the data of one query as a single text, such as "connected old", so one
 * expectation covers both. Changing the answer of `read` reveals whether the query was refetched.
 */
import { QueryClientProvider, useQuery } from '@tanstack/react-query'
import { useSyncExternalStore } from 'react'
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { render } from 'vitest-browser-react'
import { createStore } from 'zustand/vanilla'
import { setApiInstance, type ApiClient } from '../api/client.ts'
import { registerAuthStore, type AuthState, type AuthStore } from '../auth/auth-store.ts'
import { I18nProvider } from '../i18n/i18n-provider.tsx'
import { issueKeys } from '../issues/keys.ts'
import { labelKeys } from '../labels/keys.ts'
import { loadTexts } from '../locales/load-texts.ts'
import { createQueryClient } from '../platform/query-client.ts'
import { defaultStorage } from '../platform/storage.ts'
import { getCurrentSlug, setCurrentWorkspace } from '../platform/workspace-identity.ts'
import { workspaceKeys } from '../workspace/keys.ts'
import { GUEST_REFRESH_MS } from './refresh-without-events.ts'
import { WSProvider } from './provider.tsx'
import { useWS, useWSEvent } from './ws-context.ts'

vi.mock(import('../logger.ts'), async (load) => {
  const original = await load()
  return { ...original, createLogger: () => original.noopLogger }
})

/** The server's end of one connection. */
class FakeSocket extends EventTarget {
  static readonly OPEN = 1
  readonly address: URL
  /**
   * A socket counts as open from its creation, but the status remains "connecting" until a test
   * sends `auth_ack`.
   */
  readyState = FakeSocket.OPEN
  constructor(address: string) {
    super()
    this.address = new URL(address)
    sockets.push(this)
  }
  send() {}
  close() {
    // 3 is the standard state of a closed socket. No close event is dispatched, so a test sees
    // only what the client does by itself.
    this.readyState = 3
  }
  tell(frame: object) {
    this.dispatchEvent(new MessageEvent('message', { data: JSON.stringify(frame) }))
  }
}
let sockets: FakeSocket[]
/**
 * Closed sockets stay in `sockets`. Its length therefore counts all connections that a test has
 * caused, while this counts those still in use.
 */
const open = () => sockets.filter(({ readyState }) => readyState === FakeSocket.OPEN)
const workspaceOf = (socket?: FakeSocket) => socket?.address.searchParams.get('workspace_slug')

let auth: AuthStore
let role: string
const read = vi.fn<() => Promise<string>>()
const getMe = vi.fn<() => Promise<void>>()

const Screen = () => {
  const { getStatus, subscribeStatus } = useWS()
  // The key remains that of w1 when a test switches to w2, so the text still ends with "old"
  // there.
  const { data } = useQuery({ queryKey: labelKeys.list('w1'), queryFn: read })
  useWSEvent('thing:told', ({ text }: { text: string }) => told.push(text))
  return `${useSyncExternalStore(subscribeStatus, getStatus)} ${data}`
}
let told: string[]

const acme = { id: 'w1', slug: 'acme', name: 'Acme' }
const beta = { id: 'w2', slug: 'beta', name: 'Beta' }
const onToast = vi.fn<() => void>()
const resources = await loadTexts('ru')

async function openPage() {
  const cache = createQueryClient()
  // Contains both workspaces, while `listWorkspaces` answers with beta only. A refetch therefore
  // looks as if the user had lost access to acme.
  cache.setQueryData(workspaceKeys.list(), [acme, beta])
  const page = await render(
    <I18nProvider locale="ru" resources={resources}>
      <QueryClientProvider client={cache}>
        <WSProvider wsUrl="ws://server.test/ws" authStore={auth} storage={defaultStorage} onToast={onToast}>
          <Screen />
        </WSProvider>
      </QueryClientProvider>
    </I18nProvider>,
  )
  return { ...page, cache, shows: (text: string) => expect.element(page.getByText(text)).toBeVisible() }
}

beforeEach(() => {
  sockets = []
  told = []
  onToast.mockClear()
  role = 'member'
  // A reset also drops answers that a test has queued but not used.
  read.mockReset().mockResolvedValue('old')
  getMe.mockReset().mockResolvedValue()
  vi.stubGlobal('WebSocket', FakeSocket)
  // Without cookie authentication, the provider doesn't connect unless it finds a token.
  localStorage.setItem('quorvel_token', 'token')
  auth = createStore(() => ({ user: { id: 'ann', email: '', name: 'Ann', language: 'en' } }) as AuthState)
  registerAuthStore(auth)
  setApiInstance({
    getMe,
    listMembers: async () => [{ user_id: 'ann', role }],
    listWorkspaces: async () => [beta],
  } as unknown as ApiClient)
  setCurrentWorkspace('acme', 'w1')
})
afterEach(() => {
  // The current workspace is kept outside React, so it would otherwise remain set for the next
  // test.
  setCurrentWorkspace(null, null)
  localStorage.clear()
  vi.unstubAllGlobals()
})

it('has one connection for each user and workspace, and keeps it when the user saves a setting', async () => {
  const page = await openPage()
  await vi.waitFor(() => expect(open()).toHaveLength(1))
  sockets[0]?.tell({ type: 'auth_ack' })
  await page.shows('connected old')
  // Creates a new user object with the same id. The provider selects only the id, so its effect
  // must not run again.
  auth.setState(({ user }) => ({ user: user && { ...user, language: 'fr' } }))
  sockets[0]?.tell({ type: 'thing:told', payload: { text: 'hello' } })
  expect(told).toEqual(['hello'])
  expect(sockets).toHaveLength(1)

  setCurrentWorkspace('beta', 'w2')
  await vi.waitFor(() => expect(open().map(workspaceOf)).toEqual(['beta']))
  await page.shows('connecting old')
  // Shows that the component's subscription has moved to the new client, although `Screen` did
  // nothing for it.
  sockets.at(-1)?.tell({ type: 'thing:told', payload: { text: 'again' } })
  expect(told).toEqual(['hello', 'again'])

  auth.setState({ user: null })
  await page.shows('offline old')
  expect(open()).toEqual([])
})

it('replaces a connection that died without notice when the network is back', async () => {
  const page = await openPage()
  await vi.waitFor(() => expect(open()).toHaveLength(1))
  sockets[0]?.tell({ type: 'auth_ack' })
  await page.shows('connected old')
  read.mockResolvedValue('new')
  window.dispatchEvent(new Event('online'))
  // The old socket is closed synchronously, while its replacement opens later and has to be
  // awaited.
  expect(open()).toEqual([])
  await vi.waitFor(() => expect(open()).toHaveLength(1))
  sockets[1]?.tell({ type: 'auth_ack' })
  // `read` answers "new" only since the interruption, so this text proves that the new connection
  // caused a refetch.
  await page.shows('connected new')
})

it('connects for the last user while the session is checked, and keeps that connection unless it is somebody else', async () => {
  const { user } = auth.getState()
  localStorage.setItem('quorvel_data_owner', 'ann')
  auth.setState({ user: null, status: 'authenticating' })
  const page = await openPage()
  await vi.waitFor(() => expect(open()).toHaveLength(1))
  // The expected user changes from the stored id to the id of the signed-in user. Both are ann, so
  // the connection stays.
  auth.setState({ user, status: 'authenticated' })
  sockets[0]?.tell({ type: 'auth_ack' })
  await page.shows('connected old')
  expect(sockets).toHaveLength(1)

  auth.setState({ user: user && { ...user, id: 'bob' } })
  await vi.waitFor(() => expect(sockets).toHaveLength(2))
  expect(open()).toHaveLength(1)
})

it('leaves a workspace that the user is removed from while the session is checked, and says so', async () => {
  localStorage.setItem('quorvel_data_owner', 'ann')
  auth.setState({ user: null, status: 'authenticating' })
  await openPage()
  await vi.waitFor(() => expect(open()).toHaveLength(1))
  sockets[0]?.tell({ type: 'auth_ack' })
  // The store has no user yet, so the event can be recognized as their own only through the
  // expected user id.
  sockets[0]?.tell({ type: 'member:removed', payload: { user_id: 'ann', workspace_id: 'w1' } })
  await vi.waitFor(() => expect(getCurrentSlug()).toBeNull())
  expect(onToast).toHaveBeenCalledExactlyOnceWith('Вас убрали из этого рабочего пространства', 'info', 'Acme')
})

it("keeps a guest's window current without a connection", async () => {
  // Only intervals are faked. Timeouts stay real, because the waiting expectations depend on them.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  onTestFinished(() => void vi.useRealTimers())
  role = 'guest'
  const page = await openPage()
  await page.shows('offline old')
  expect(open()).toEqual([])
  read.mockResolvedValue('new')
  // Without a client, the refresh is active from the start and doesn't wait for the first
  // interval.
  window.dispatchEvent(new Event('focus'))
  await page.shows('offline new')
  read.mockResolvedValue('newer')
  vi.advanceTimersByTime(GUEST_REFRESH_MS)
  await page.shows('offline newer')
})

it('keeps a window current behind a proxy without WebSockets, but leaves a server alone that is down', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  onTestFinished(() => void vi.useRealTimers())
  const page = await openPage()
  await page.shows('connecting old')
  read.mockResolvedValue('new')
  getMe.mockRejectedValueOnce(new TypeError('Failed to fetch'))
  vi.advanceTimersByTime(GUEST_REFRESH_MS)
  // Waits until the failed request has settled. Otherwise, the next line could pass merely because
  // nothing had happened yet.
  await expect.poll(() => getMe.mock.settledResults.length).toBe(1)
  // The one call is the initial load, so the failed check caused no refetch.
  expect(read).toHaveBeenCalledTimes(1)
  vi.advanceTimersByTime(GUEST_REFRESH_MS)
  await page.shows('connecting new')

  sockets[0]?.tell({ type: 'auth_ack' })
  await page.shows('connected new')
  // This tick notices that the client is connected, so neither it nor the focus event sends a
  // request. The two calls of `getMe` are the failed and the successful one from before.
  vi.advanceTimersByTime(GUEST_REFRESH_MS)
  window.dispatchEvent(new Event('focus'))
  expect(getMe).toHaveBeenCalledTimes(2)
})

it('clears the cache when a member is made a guest', async () => {
  const page = await openPage()
  await vi.waitFor(() => expect(open()).toHaveLength(1))
  await page.shows('connecting old')
  const secret = { queryKey: issueKeys.detail('w1', 'secret'), initialData: { title: 'Secret' } }
  // Adds the issue without an observer. No component would refetch it, so it disappears only if
  // the cache is really cleared.
  page.cache.getQueryCache().build(page.cache, secret)
  role = 'guest'
  read.mockResolvedValue('shared')
  // The event doesn't contain the new role. It has to be read from the list of members, which now
  // answers with "guest".
  sockets[0]?.tell({ type: 'member:updated' })
  await page.shows('offline shared')
  expect(page.cache.getQueryData(secret.queryKey)).toBeUndefined()
})

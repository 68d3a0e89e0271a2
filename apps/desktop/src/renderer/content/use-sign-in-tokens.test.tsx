import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { startPendingBrowserSignIn } from '@quorvel/core/auth/pending-browser-sign-in.ts'
import type { DesktopAPI } from '@quorvel/core/desktop/bridge.ts'
import { loadTexts } from '@quorvel/core/locales/load-texts.ts'
import { CoreProvider } from '@quorvel/core/start/core-provider.tsx'
import { useWorkspaceList } from '@quorvel/views/workspace/use-workspace-list.ts'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import '../app.css'
import { SignInLinkDialog } from './sign-in-link-dialog.tsx'
import { useSignInTokens } from './use-sign-in-tokens.ts'

// Silences the log lines of each request.
vi.mock(import('@quorvel/core/logger.ts'), async (load) => {
  const original = await load()
  return { ...original, createLogger: () => original.noopLogger }
})

const texts = await loadTexts('en')
const TOKEN = 'quorvel_token'
const users: Record<string, object> = {
  ann: { id: 'ann', email: 'ann@example.test', name: 'Ann' },
  bob: { id: 'bob', email: 'bob@example.test', name: 'Bob' },
}

type Take = (token: string, source: 'link' | 'development') => void
let take: Take
let servers = 0
let asked: string[] = []

const json = (body: unknown, status = 200) => new Response(JSON.stringify(body), { status })

beforeEach(() => {
  localStorage.clear()
  asked = []
  window.desktopAPI = {
    sealSecret: () => null,
    onAuthToken(callback: Take) {
      take = callback
      return () => {}
    },
  } as unknown as DesktopAPI
  vi.stubGlobal('fetch', async (address: string, { headers }: { headers: Headers }) => {
    const path = new URL(address).pathname
    asked.push(path)
    if (path === '/api/config') return json({})
    const user = users[headers.get('Authorization')?.slice('Bearer '.length) ?? '']
    if (!user) return json({ error: 'no session' }, 401)
    return json(path === '/api/workspaces' ? [] : user)
  })
})
afterEach(() => {
  vi.unstubAllGlobals()
  delete window.desktopAPI
})

function Screen() {
  const { question } = useSignInTokens()
  useWorkspaceList({ enabled: useAuthStore(({ user }) => user !== null) })
  const name = useAuthStore(({ status, user }) => (status === 'authenticating' ? 'waiting' : (user?.name ?? 'nobody')))
  return (
    <>
      <p>signed in: {name}</p>
      {question && <SignInLinkDialog question={question} />}
    </>
  )
}

async function openPage(signedIn?: string) {
  if (signedIn) localStorage.setItem(TOKEN, signedIn)
  servers += 1
  await render(
    <CoreProvider apiBaseUrl={`http://server-${servers}.localhost`} resources={texts}>
      <Screen />
    </CoreProvider>,
  )
  await shows(signedIn ? 'Ann' : 'nobody')
}
const shows = (name: string) => expect.element(page.getByText(`signed in: ${name}`)).toBeInTheDocument()
const dialog = () => page.getByRole('alertdialog')

it('takes a link silently once, while a sign-in that was begun here waits for it', async () => {
  await openPage()
  startPendingBrowserSignIn()
  take('ann', 'link')
  await shows('Ann')
  take('bob', 'link')
  await expect.element(dialog()).toHaveTextContent('Sign in as Bob?')
})

it('names the account of any other link, and changes nothing when the person declines', async () => {
  await openPage('ann')
  take('bob', 'link')
  await expect.element(dialog()).toHaveTextContent('signs out ann@example.test')
  await page.getByRole('button', { name: 'Cancel' }).click()
  await expect.element(dialog()).not.toBeInTheDocument()
  await shows('Ann')
  expect(localStorage.getItem(TOKEN)).toBe('ann')

  take('bob', 'link')
  await page.getByRole('button', { name: 'Sign in' }).click()
  await shows('Bob')
  expect(localStorage.getItem(TOKEN)).toBe('bob')
})

it('asks a signed-out person too: the link may lead into a foreign account', async () => {
  await openPage()
  take('bob', 'link')
  await expect.element(dialog()).toHaveTextContent('bob@example.test')
  await shows('nobody')
})

it('takes the token of a development run as it is, and ignores one that the server refuses', async () => {
  await openPage('ann')
  take('nobody', 'link')
  take('bob', 'development')
  await shows('Bob')
  await expect.element(dialog()).not.toBeInTheDocument()
})

it('asks for the workspaces once, though the window shows them too', async () => {
  await openPage()
  take('bob', 'development')
  await shows('Bob')
  await expect.poll(() => asked.filter((path) => path === '/api/workspaces')).toHaveLength(1)
})

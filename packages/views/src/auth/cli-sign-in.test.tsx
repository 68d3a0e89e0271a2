import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { resetSignInDraft } from '@quorvel/core/auth/sign-in-draft.ts'
import type { DesktopAPI } from '@quorvel/core/desktop/bridge.ts'
import { loadTexts } from '@quorvel/core/locales/load-texts.ts'
import { CoreProvider } from '@quorvel/core/start/core-provider.tsx'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { render } from 'vitest-browser-react'
import { page } from 'vitest/browser'
import { isOnThisMachine } from './cli-callback.ts'
import { LoginPage } from './login-page.tsx'

vi.mock(import('@quorvel/core/logger.ts'), async (load) => {
  const original = await load()
  return { ...original, createLogger: () => original.noopLogger }
})

const texts = await loadTexts('en')
const ann = { id: 'ann', email: 'ann@work.example', name: 'Ann' }
// Replaces the function that opens a URL, because the test's page would otherwise be left.
const openExternal = vi.fn<DesktopAPI['openExternal']>(() => Promise.resolve())

beforeEach(() => {
  localStorage.setItem('quorvel_token', 'kept token')
  resetSignInDraft()
  openExternal.mockClear()
  vi.stubGlobal('desktopAPI', { openExternal, sealSecret: () => null })
  vi.stubGlobal(
    'fetch',
    async (address: string) => new Response(JSON.stringify(address.endsWith('/api/me') ? ann : [])),
  )
})
afterEach(() => {
  vi.unstubAllGlobals()
  localStorage.clear()
})

const open = async (url: string) => {
  await render(
    <CoreProvider apiBaseUrl={`http://${Math.random().toString(36).slice(2)}.localhost`} resources={texts}>
      <LoginPage logo={null} onSuccess={() => {}} cliCallback={{ url, state: 's 1' }} />
    </CoreProvider>,
  )
  await vi.waitFor(() => expect(useAuthStore.getState().user).toMatchObject(ann))
}

it('gives a command-line tool on this machine a token once the person agrees', async () => {
  await open('http://127.0.0.1:4321/callback?from=quorvel')
  await expect.element(page.getByText(/access to the account ann@work.example/)).toBeVisible()
  expect(openExternal).not.toHaveBeenCalled()
  await page.getByRole('button', { name: 'Connect' }).click()
  await vi.waitFor(() =>
    expect(openExternal).toHaveBeenCalledWith('http://127.0.0.1:4321/callback?from=quorvel&token=kept+token&state=s+1'),
  )
})

it('gives no token to anybody else', async () => {
  await open('https://elsewhere.example/callback')
  await expect.element(page.getByRole('alert')).toHaveTextContent(/Could not connect the command-line tool/)
  await expect.element(page.getByRole('button', { name: 'Connect' })).not.toBeInTheDocument()
})

it.each([
  ['http://localhost:4321/callback', true],
  ['http://[::1]:4321', true],
  ['http://localhost.elsewhere.example', false],
  ['http://localhost@elsewhere.example', false],
  ['https://localhost', false],
  ['javascript:alert(1)', false],
  ['callback', false],
])('knows whether %s is on this machine: %s', (address, expected) => {
  expect(isOnThisMachine(address)).toBe(expected)
})

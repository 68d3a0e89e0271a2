import { type AuthState, registerAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { expect, it, vi } from 'vitest'
import { renderHook } from 'vitest-browser-react'
import { createStore } from 'zustand'
import { DesktopAuthSessionBridge } from './auth-session-bridge.ts'

it.each([
  { when: 'the person has signed out', token: null, kind: 'main', reports: [[null]] },
  { when: 'a main window can’t read its session', token: 'sealed:x', kind: 'main', reports: [] },
  { when: 'an issue window can’t read its session', token: 'sealed:x', kind: 'issue', reports: [[null]] },
])('reports $reports when $when', async ({ token, kind, reports }) => {
  localStorage.clear()
  if (token) localStorage.setItem('quorvel_token', token)
  const reportAuthSession = vi.fn<(userId: string | null) => void>()
  vi.stubGlobal('desktopAPI', { windowContext: { kind }, reportAuthSession })
  registerAuthStore(createStore<AuthState>()(() => ({ user: null, status: 'unauthenticated' }) as AuthState))
  await renderHook(() => DesktopAuthSessionBridge())
  expect(reportAuthSession.mock.calls).toEqual(reports)
})

import { expect, it } from 'vitest'
import { createStore } from 'zustand'
import type { User } from '../types/user.ts'
import { type AuthState, registerAuthStore } from './auth-store.ts'
import { receiveUser } from './receive-user.ts'

const ann: User = { id: 'ann', email: 'ann@fen.example', name: 'Ann', timezone: null }
const answer: User = { ...ann, name: 'An older name', timezone: 'Europe/Berlin' }

it.each<{ when: string; signedIn: User | null; kept: User | null }>([
  { when: 'the same person is signed in', signedIn: ann, kept: { ...ann, timezone: 'Europe/Berlin' } },
  { when: 'the person has signed out', signedIn: null, kept: null },
  { when: 'somebody else has signed in', signedIn: { ...ann, id: 'bob' }, kept: { ...ann, id: 'bob' } },
])('copies only the changed field, and only while $when', ({ signedIn, kept }) => {
  const store = createStore<AuthState>()(
    (set) => ({ user: signedIn, setUser: (user: User) => set({ user }) }) as unknown as AuthState,
  )
  registerAuthStore(store)
  receiveUser(answer, ['timezone'])
  expect(store.getState().user).toEqual(kept)
})

import { type AuthState, registerAuthStore } from '@quorvel/core/auth/auth-store.ts'
import type { User } from '@quorvel/core/types/user.ts'
import { createStore } from 'zustand'

/** Sets the current user, for screens that need nothing else from the session. */
export const signInAs = (id: string): void =>
  registerAuthStore(createStore<AuthState>()(() => ({ user: { id } as User }) as AuthState))

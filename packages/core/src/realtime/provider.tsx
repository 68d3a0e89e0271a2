import type { ReactNode } from 'react'
import type { AuthStore } from '../auth/auth-store.ts'
import type { ClientIdentity, StorageAdapter } from '../types/client.ts'

interface WSProviderProps {
  wsUrl: string
  authStore: AuthStore
  storage: StorageAdapter
  cookieAuth?: boolean
  identity?: ClientIdentity
  children: ReactNode
}

// placeholder: the realtime socket and what its events change
export const WSProvider = ({ children }: WSProviderProps) => children

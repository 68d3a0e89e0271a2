import { type AuthState, registerAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { createChatStore, registerChatStore } from '@quorvel/core/chat/chat-store.ts'
import { notificationPreferenceKeys } from '@quorvel/core/inbox/keys.ts'
import { defaultStorage } from '@quorvel/core/platform/storage.ts'
import { setCurrentWorkspace } from '@quorvel/core/platform/workspace-identity.ts'
import { projectKeys } from '@quorvel/core/projects/keys.ts'
import type { User } from '@quorvel/core/types/user.ts'
import type { Member, MemberRole } from '@quorvel/core/types/workspace.ts'
import { workspaceKeys } from '@quorvel/core/workspace/keys.ts'
import type { ReactNode } from 'react'
import { createStore } from 'zustand'
import type { NavigationAdapter } from '../navigation/navigation-adapter.ts'
import { stillNavigation } from '../testing/still-navigation.ts'
import { testCache } from '../testing/test-cache.ts'
import { WindowProviders } from '../testing/window-providers.tsx'

export const mira: User = { id: 'u1', email: 'mira@fen.example', name: 'Mira', has_password: true }

export const member = (id: string, role: MemberRole, name = id): Member => ({
  id: `m-${id}`,
  user_id: id,
  name,
  email: `${id}@fen.example`,
  role,
  created_at: '2026-01-02T03:04:05Z',
})

/** Signs in the owner of a workspace named "Fen" and fills the cache with its data. */
export function openFen(members: readonly Member[] = [member('u1', 'owner', 'Mira')]) {
  setCurrentWorkspace('fen', 'w1')
  const auth = createStore<AuthState>()(
    (set) => ({ user: mira, setUser: (user: User) => set({ user }) }) as unknown as AuthState,
  )
  registerAuthStore(auth)
  registerChatStore(createChatStore({ storage: defaultStorage }))
  const cache = testCache()
  const held: [readonly unknown[], unknown][] = [
    [workspaceKeys.list(), [{ id: 'w1', slug: 'fen', name: 'Fen', issue_prefix: 'FEN' }]],
    [workspaceKeys.members('w1'), members],
    [workspaceKeys.agents('w1'), []],
    [workspaceKeys.squads('w1'), []],
    [workspaceKeys.invitations('w1'), []],
    [workspaceKeys.shareLinks('w1'), []],
    [projectKeys.list('w1'), { projects: [], total: 0 }],
    [projectKeys.privateOverview('w1'), []],
    [notificationPreferenceKeys.all('w1'), { workspace_id: 'w1', preferences: {}, auto_archive_prompt: false }],
  ]
  for (const [key, data] of held) cache.setQueryData(key, data)
  const inWindow = (content: ReactNode, navigation: Partial<NavigationAdapter> = {}) => (
    <WindowProviders
      client={cache}
      navigation={stillNavigation({ pathname: '/fen/settings', ...navigation })}
      slug="fen"
    >
      {content}
    </WindowProviders>
  )
  return { cache, auth, inWindow }
}

import { useQueryClient } from '@tanstack/react-query'
import { api } from '@quorvel/core/api/client.ts'
import { withinLimit } from '@quorvel/core/api/within-limit.ts'
import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { takePendingBrowserSignIn } from '@quorvel/core/auth/pending-browser-sign-in.ts'
import type { User } from '@quorvel/core/types/user.ts'
import { workspaceListOptions } from '@quorvel/core/workspace/workspace-list.ts'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import type { SignInToken } from '../../shared/channels.ts'

export interface SignInQuestion {
  next: User
  /** Whom it would sign out. */
  current: User | null
  answer: (accepted: boolean) => void
}

/**
 * Signs in with tokens that the main process hands over. A link can come from anybody, and could slip somebody into a foreign
 * account: it is taken silently only while a sign-in that was begun here waits for it, and asked about otherwise.
 */
export function useSignInTokens() {
  const queryClient = useQueryClient()
  const [isSigningIn, setSigningIn] = useState(false)
  const [question, setQuestion] = useState<SignInQuestion | null>(null)
  const asked = useRef<SignInQuestion>(null)

  const ask = (next: User, current: User | null) =>
    new Promise<boolean>((resolve) => {
      asked.current?.answer(false)
      const answer = (accepted: boolean) => {
        if (asked.current === opened) {
          asked.current = null
          setQuestion(null)
        }
        resolve(accepted)
      }
      const opened = { next, current, answer }
      asked.current = opened
      setQuestion(opened)
    })

  const signIn = async (token: string, source: SignInToken['source']) => {
    let agreedToReplace = source === 'development' ? 'anybody' : undefined
    if (source === 'link' && !takePendingBrowserSignIn()) {
      const next = await withinLimit(api.getMe({ token }))
      const { user: current } = useAuthStore.getState()
      if (current?.id !== next.id && !(await ask(next, current))) return
      agreedToReplace = current?.id
    }
    const auth = useAuthStore.getState()
    // Whoever may yet decline keeps the window as it is, with all they have typed in it.
    if (!auth.user) setSigningIn(true)
    await auth.loginWithToken(token, async (next, current) => {
      const isAgreed = agreedToReplace === 'anybody' || agreedToReplace === current.id || (await ask(next, current))
      if (isAgreed) setSigningIn(true)
      return isAgreed
    })
    await queryClient.fetchQuery(workspaceListOptions())
  }

  const take = useEffectEvent(async (token: string, source: SignInToken['source']) => {
    try {
      await signIn(token, source)
    } catch {
      // A token that the server refuses leaves the sign-in page where it is; the list of workspaces has its own query.
    } finally {
      setSigningIn(false)
    }
  })
  useEffect(() => window.desktopAPI?.onAuthToken((token, source) => void take(token, source)), [])

  return { isSigningIn, question }
}

import type { QueryClient } from '@tanstack/react-query'
import { getApi } from '../api/client.ts'
import { withinLimit } from '../api/within-limit.ts'
import { createLogger } from '../logger.ts'
import { readSessionToken } from '../platform/session-token.ts'
import type { StorageAdapter } from '../types/client.ts'
import type { User } from '../types/user.ts'
import { workspaceListOptions } from '../workspace/workspace-list.ts'
import { identifyUser, isUnauthorized, useAuthStore } from './auth-store.ts'
import { keepTrying, type Tries } from './keep-trying.ts'

interface SessionCheck {
  queryClient: QueryClient
  storage: StorageAdapter
  cookieAuth?: boolean
  onLogin?: () => void
  /** The server answers again after it could not be reached. */
  onRecovered: () => void
}

const logger = createLogger('auth')

/** Finds out whose session is stored. An unreachable server ends none: it is asked until it answers. */
export function checkSession({ queryClient, storage, cookieAuth, onLogin, onRecovered }: SessionCheck): Tries {
  const api = getApi()
  const auth = useAuthStore
  const storedToken = () => (cookieAuth ? null : readSessionToken(storage))
  let hasFailed = false
  let isStopped = false

  if (!cookieAuth) {
    const token = storedToken()
    if (!token) {
      auth.getState().sessionExpired()
      return { retryNow() {}, stop() {} }
    }
    api.setToken(token)
  }

  const warmWorkspaceList = async () => {
    const token = storedToken()
    try {
      await queryClient.query(workspaceListOptions())
    } catch (error) {
      if (!isUnauthorized(error)) logger.error('workspace bootstrap failed', error)
      else if (!isStopped && storedToken() === token) auth.getState().sessionExpired()
    }
  }

  const tries = keepTrying(async () => {
    const token = storedToken()
    // Somebody signed in, or out, while this answer was on its way: it says nothing about them.
    const isOutdated = () => isStopped || storedToken() !== token
    const isSettledElsewhere = () => isStopped || ['authenticated', 'unauthenticated'].includes(auth.getState().status)
    let user: User
    try {
      user = await withinLimit(api.getMe())
    } catch (error) {
      if (isOutdated()) return isSettledElsewhere()
      if (isUnauthorized(error)) {
        auth.getState().sessionExpired()
        return true
      }
      if (!hasFailed) logger.error('auth init temporarily unavailable', error)
      hasFailed = true
      auth.setState({ user: null, isLoading: true, status: 'recovering' })
      return false
    }
    if (isOutdated()) return isSettledElsewhere()
    onLogin?.()
    auth.getState().setUser(user)
    identifyUser(user)
    if (hasFailed) onRecovered()
    void warmWorkspaceList()
    return true
  })
  return {
    retryNow: tries.retryNow,
    stop() {
      isStopped = true
      tries.stop()
    },
  }
}

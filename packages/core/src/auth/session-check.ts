import type { QueryClient } from '@tanstack/react-query'
import { getApi } from '../api/client.ts'
import { createLogger } from '../logger.ts'
import { readSessionToken } from '../platform/session-token.ts'
import type { StorageAdapter } from '../types/client.ts'
import type { User } from '../types/user.ts'
import { workspaceListOptions } from '../workspace/workspace-list.ts'
import { identifyUser, isUnauthorized, useAuthStore } from './auth-store.ts'
import { keepTrying } from './keep-trying.ts'

interface SessionCheck {
  queryClient: QueryClient
  storage: StorageAdapter
  cookieAuth?: boolean
  onLogin?: () => void
  /** Called when the server responds again after it was unreachable. */
  onRecovered: () => void
}

const logger = createLogger('auth')

/**
 * Finds out whose session is stored. If the server is unreachable, the session is kept and the check is retried.
 * Returns a function that stops the check.
 */
export function checkSession({ queryClient, storage, cookieAuth, onLogin, onRecovered }: SessionCheck): () => void {
  const api = getApi()
  const auth = useAuthStore
  const storedToken = () => (cookieAuth ? null : readSessionToken(storage))
  let hasFailed = false
  let isStopped = false

  if (!cookieAuth) {
    const token = storedToken()
    if (!token) {
      auth.getState().sessionExpired()
      return () => {}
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
    // Somebody signed in or out during the request, so its response no longer applies.
    const isOutdated = () => isStopped || storedToken() !== token
    const isSettledElsewhere = () => isStopped || ['authenticated', 'unauthenticated'].includes(auth.getState().status)
    // Starts now, to save the time of a request. `warmWorkspaceList` handles its failures.
    if (!hasFailed) queryClient.query(workspaceListOptions()).catch(() => {})
    let user: User
    try {
      user = await api.getMe()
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
  return () => {
    isStopped = true
    tries.stop()
  }
}

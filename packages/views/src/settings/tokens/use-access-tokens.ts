import { api } from '@quorvel/core/api/client.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { PersonalAccessToken } from '@quorvel/core/types/user.ts'
import { useCallback, useRef, useState } from 'react'
import { useFailureToast } from '../../platform/use-failure-toast.ts'

/** Returns the user's access tokens and a function that reloads them. If loading fails, the previous list is kept. */
export function useAccessTokens() {
  const { t } = useT('settings')
  const showFailure = useFailureToast()
  const [tokens, setTokens] = useState<readonly PersonalAccessToken[]>([])
  const [isLoading, setLoading] = useState(true)
  const [hasFailed, setFailed] = useState(false)
  const latest = useRef(0)

  const load = useCallback(async () => {
    const read = ++latest.current
    try {
      const next = await api.listPersonalAccessTokens()
      // Ignore this response if a later request has been sent.
      if (read !== latest.current) return
      setTokens(next)
      setFailed(false)
    } catch (error) {
      if (read !== latest.current) return
      setFailed(true)
      showFailure(
        error,
        t(($) => $.tokens.toast_load_failed),
      )
    } finally {
      if (read === latest.current) setLoading(false)
    }
  }, [showFailure, t])
  return { tokens, isLoading, hasFailed, load }
}

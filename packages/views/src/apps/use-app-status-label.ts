import type { AppAccountStatus } from '@quorvel/core/connected-apps/accounts.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useCallback } from 'react'

/** The state of an app's account, in the same words everywhere. */
export function useAppStatusLabel(): (status: AppAccountStatus) => string {
  const { t } = useT('settings')
  return useCallback((status) => t(($) => $.connected_apps.status[status]), [t])
}

import type { AppAccountStatus } from '@quorvel/core/connected-apps/accounts.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useCallback } from 'react'

/** Returns a function that translates the status of an app's account. */
export function useAppStatusLabel(): (status: AppAccountStatus) => string {
  const { t } = useT('settings')
  return useCallback((status) => t(($) => $.connected_apps.status[status]), [t])
}

import { connectedAppsKeys } from '@quorvel/core/connected-apps/keys.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { refresh } from '@quorvel/core/cache/entries.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useQueryClient } from '@tanstack/react-query'
import { useEffect, useEffectEvent, useRef } from 'react'
import { toast } from 'sonner'
import { useNavigation } from '../../navigation/navigation-context.tsx'

/** Query parameters that the integration service adds to the return address. */
const CONNECTED_PARAM = 'app_connected'
const CONNECT_ERROR_PARAM = 'app_connect_error'
const CONNECT_ERROR_REASON_PARAM = 'app_connect_error_reason'
const currentParams = [CONNECTED_PARAM, CONNECT_ERROR_PARAM, CONNECT_ERROR_REASON_PARAM]

/** Error value in the older return format, used by flows that were started without a return path. */
const LEGACY_ERROR = 'composio_connect_failed'

interface ConnectReturn {
  isConnected: boolean
  slug: string
}

function readCurrentReturn(params: URLSearchParams): ConnectReturn | undefined {
  const connected = params.get(CONNECTED_PARAM)
  if (connected) return { isConnected: true, slug: connected }
  const failed = params.get(CONNECT_ERROR_PARAM)
  return failed ? { isConnected: false, slug: failed } : undefined
}

function readReturn(params: URLSearchParams): ConnectReturn | undefined {
  const connected = params.get(CONNECTED_PARAM) || params.get('connected')
  if (connected) return { isConnected: true, slug: connected }
  const failed = params.get(CONNECT_ERROR_PARAM) || (params.get('error') === LEGACY_ERROR ? LEGACY_ERROR : '')
  return failed ? { isConnected: false, slug: failed } : undefined
}

const withQuery = (pathname: string, params: URLSearchParams) => (params.size > 0 ? `${pathname}?${params}` : pathname)

/**
 * The last handled return from the integration service. Several lists of requests can be mounted at once, and only one
 * of them may show the result.
 */
let lastConnectReturn = ''

/** Shows the result of connecting an account, for pages with app requests. */
export function useConnectReturn(): void {
  const { t } = useT('settings')
  const { pathname, searchParams, hash, replace } = useNavigation()
  const client = useQueryClient()
  const ws = useWorkspaceId()
  const result = readCurrentReturn(searchParams)
  const key = result && `${pathname}:${result.isConnected ? 'ok' : 'error'}:${result.slug}`

  const report = useEffectEvent((next: string | undefined) => {
    if (!result || !next || next === lastConnectReturn) return
    lastConnectReturn = next
    if (result.isConnected) {
      toast.success(t(($) => $.connected_apps.request.connected_resumed, { app: result.slug }))
      refresh(client, connectedAppsKeys.all(ws))
    } else toast.error(t(($) => $.connected_apps.toast_connect_failed))
    const params = new URLSearchParams(searchParams)
    for (const name of currentParams) params.delete(name)
    replace(withQuery(pathname, params) + hash)
  })
  useEffect(() => report(key), [key])
}

/**
 * Shows the result of connecting an account, for the apps pages. Unlike `useConnectReturn`, it also handles the older
 * return format.
 */
export function useAppConnectReturn(tab?: string): void {
  const { t } = useT('settings')
  const { pathname, searchParams, replace } = useNavigation()
  const client = useQueryClient()
  const ws = useWorkspaceId()
  const reported = useRef<string>(undefined)
  const result = readReturn(searchParams)
  const key = result && `${result.isConnected ? 'connected' : 'failed'}:${result.slug}`

  const report = useEffectEvent((next: string | undefined) => {
    if (!result || next === reported.current) return
    reported.current = next
    if (result.isConnected) {
      toast.success(t(($) => $.connected_apps.toast_connected))
      refresh(client, connectedAppsKeys.all(ws))
    } else toast.error(t(($) => $.connected_apps.toast_connect_failed))
    const params = new URLSearchParams(searchParams)
    for (const name of [...currentParams, 'connected', 'scope', 'integration']) params.delete(name)
    if (params.get('error') === LEGACY_ERROR) for (const name of ['error', 'reason']) params.delete(name)
    if (tab) params.set('tab', tab)
    replace(withQuery(pathname, params))
  })
  useEffect(() => report(key), [key])
}

import { useT } from '@quorvel/core/lib/use-t.ts'
import { useEffect, useEffectEvent, useRef } from 'react'
import { toast } from 'sonner'
import { useNavigation } from '../navigation/navigation-context.tsx'
import type { GitHubConnection } from './use-connect-github.ts'

/** Maps the error codes of the server's callback to text keys. */
const ERROR_TEXTS = {
  missing_authorization: 'missing_authorization',
  installation_not_authorized: 'installation_not_authorized',
  invalid_state: 'invalid_state',
  missing_params: 'incomplete_callback',
  bad_installation_id: 'incomplete_callback',
  bad_workspace: 'bad_workspace',
  verification_failed: 'verification_failed',
  persist_failed: 'persist_failed',
} as const

const PARAMETERS = ['github_connected', 'github_error', 'github_installation']

interface GitHubReturnOptions {
  connection: GitHubConnection
  canManage: boolean
  /** Ids of the workspace's GitHub installations. Undefined while loading or refetching. */
  installationIds: readonly string[] | undefined
  isBrowsable: boolean
  /** Called with the id of the new installation. */
  onInstalled: (installationId: string) => void
}

/** Continues after the app was installed on GitHub. The web learns of it from query parameters, the desktop from a server event. */
export function useGitHubReturn(options: GitHubReturnOptions): void {
  const { connection, canManage, installationIds, isBrowsable } = options
  const { t } = useT('settings')
  const { searchParams, pathname, replace } = useNavigation()
  const query = searchParams.toString()
  const handled = useRef<string>(undefined)
  const ids = installationIds?.join()

  const show = (installationId: string) => {
    if (!isBrowsable) toast.error(t(($) => $.repositories.github_browse_not_configured))
    else if (installationIds?.includes(installationId)) options.onInstalled(installationId)
  }
  const handleAddress = useEffectEvent((_query: string, _canManage: boolean, _ids: string | undefined) => {
    const error = searchParams.get('github_error')
    const isConnected = searchParams.get('github_connected') === '1'
    if (query === handled.current || (!isConnected && error === null) || !canManage) return
    if (error === null && !installationIds) return
    handled.current = query
    if (error !== null) {
      const name = Object.hasOwn(ERROR_TEXTS, error) ? ERROR_TEXTS[error as keyof typeof ERROR_TEXTS] : undefined
      toast.error(name ? t(($) => $.github.errors[name]) : t(($) => $.repositories.github_connect_failed))
    } else if (installationIds?.[0] !== undefined) {
      show(searchParams.get('github_installation') ?? installationIds[0])
    }
    const rest = new URLSearchParams(searchParams)
    for (const name of PARAMETERS) rest.delete(name)
    replace(rest.size > 0 ? `${pathname}?${rest}` : pathname)
  })
  useEffect(() => handleAddress(query, canManage, ids), [query, canManage, ids])

  const { connectedInstallationID: connectedId } = connection
  const handleEvent = useEffectEvent((_connectedId: string, _ids: string | undefined) => {
    // The event arrives before the refetched list that contains the new installation.
    if (connectedId === '' || !installationIds?.includes(connectedId)) return
    connection.reset()
    show(connectedId)
  })
  useEffect(() => handleEvent(connectedId, ids), [connectedId, ids])
}

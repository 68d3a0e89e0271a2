import { queryOptions, useQuery } from '@tanstack/react-query'
import { hasStatus } from '../api/api-error.ts'
import { api } from '../api/client.ts'
import { errorCode } from '../api/error-code.ts'
import { COMPOSIO_MCP_APPS_FLAG, useFeatureEnabled } from '../config/feature-flags.ts'
import { composioToolkitsKey } from './keys.ts'

const isUnconfigured = (error: unknown) => errorCode(error) === 'composio_not_configured' || hasStatus(error, 503)

const ASK_AGAIN_MS = 60_000

/**
 * Whether the server has the integration service configured, which only a request for its apps can tell. "No" is stored
 * as data, not as an error: a refetch clears errors, and all links to the apps would flash up.
 */
export const composioToolkitsOptions = () =>
  queryOptions({
    queryKey: composioToolkitsKey(),
    queryFn: async () => {
      try {
        await api.listAppCatalog()
        return true
      } catch (error) {
        if (isUnconfigured(error)) return false
        throw error
      }
    },
    staleTime: ({ state }) => (state.data === false ? ASK_AGAIN_MS : Infinity),
  })

/**
 * Whether this server offers connected apps. Stays true after a temporary failure, so that their screens don't
 * disappear.
 */
export function useComposioAvailable(): boolean {
  const isEnabled = useFeatureEnabled(COMPOSIO_MCP_APPS_FLAG, false)
  const { data } = useQuery({ ...composioToolkitsOptions(), enabled: isEnabled })
  return isEnabled && data !== false
}

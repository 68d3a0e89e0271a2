import { queryOptions, useQuery } from '@tanstack/react-query'
import { ApiError } from '../api/api-error.ts'
import { api } from '../api/client.ts'
import { errorCode } from '../api/error-code.ts'
import { COMPOSIO_MCP_APPS_FLAG, useFeatureEnabled } from '../config/feature-flags.ts'
import { composioToolkitsKey } from './keys.ts'

const isUnconfigured = (error: unknown) =>
  errorCode(error) === 'composio_not_configured' || (error instanceof ApiError && error.status === 503)

const ASK_AGAIN_MS = 60_000

/**
 * Whether the server has the integration service set up, which only a read of its apps tells. "No" is a result and not an error, since a
 * refetch clears an error and would show every link to the apps for a moment.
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

/** Whether this server offers connected apps. A momentary failure keeps every screen of them in place. */
export function useComposioAvailable(): boolean {
  const isEnabled = useFeatureEnabled(COMPOSIO_MCP_APPS_FLAG, false)
  const { data } = useQuery({ ...composioToolkitsOptions(), enabled: isEnabled })
  return isEnabled && data !== false
}

import { queryOptions } from '@tanstack/react-query'
import { hasStatus } from '../../api/api-error.ts'
import { api } from '../../api/client.ts'
import { issueKeys } from '../keys.ts'

/**
 * The issue with an identifier such as QRV-12. Null if there is none, because texts can contain identifiers of issues
 * that don't exist.
 */
export const issueIdentifierOptions = (ws: string, identifier: string) =>
  queryOptions({
    queryKey: issueKeys.identifier(ws, identifier),
    queryFn: ({ signal }) =>
      api.getIssue(identifier, { signal }).catch((error: unknown) => {
        if (hasStatus(error, 404)) return null
        throw error
      }),
    enabled: ws !== '' && identifier !== '',
  })

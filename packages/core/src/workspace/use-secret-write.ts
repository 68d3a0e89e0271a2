import { useQueryClient, type QueryKey } from '@tanstack/react-query'
import { refreshAndWait } from '../cache/refresh-and-wait.ts'

/**
 * A write whose values or answer hold a secret. It is no mutation, because the cache keeps the variables and the answer of those for minutes.
 * Ends once `families` show the result.
 */
export function useSecretWrite<Variables, Answer>(
  write: (variables: Variables) => Promise<Answer>,
  families: readonly QueryKey[],
): (variables: Variables) => Promise<Answer> {
  const client = useQueryClient()
  return async (variables) => {
    try {
      return await write(variables)
    } finally {
      await refreshAndWait(client, families)
    }
  }
}

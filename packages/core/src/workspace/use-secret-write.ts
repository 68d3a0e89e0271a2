import { useQueryClient, type QueryKey } from '@tanstack/react-query'
import { refreshAndWait } from '../cache/refresh-and-wait.ts'

/**
 * Sends a write that contains or returns a secret. Not a mutation, because a mutation keeps its variables
 * and response as long as its component is mounted. Resolves after `families` have been refetched.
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

import { useWorkspaceMutation } from '../platform/use-workspace-mutation.ts'
import { useQueryClient, type QueryKey } from '@tanstack/react-query'
import { inRefreshBatch, refresh } from '../cache/entries.ts'

/**
 * A mutation that refetches the given query families afterwards, whether it succeeded or not. For `within`, see
 * `useWorkspaceMutation`.
 */
export function useRefreshingMutation<Variables, Answer>(
  mutationFn: (variables: Variables) => Promise<Answer>,
  families: readonly QueryKey[] | ((variables: Variables) => readonly QueryKey[]),
  within?: string,
) {
  const client = useQueryClient()
  return useWorkspaceMutation(
    {
      mutationFn,
      onSettled(_answer: Answer | undefined, _error, variables: Variables) {
        const changed = typeof families === 'function' ? families(variables) : families
        inRefreshBatch(client, () => changed.forEach((family) => refresh(client, family)), { atOnce: true })
      },
    },
    within,
  )
}

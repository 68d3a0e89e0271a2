import { useWorkspaceMutation } from '../platform/use-workspace-mutation.ts'
import { useQueryClient, type QueryKey } from '@tanstack/react-query'
import { inRefreshBatch, refresh } from '../cache/entries.ts'

/** A mutation that refetches the given query families afterwards, whether it succeeded or not. */
export function useRefreshingMutation<Variables, Answer>(
  mutationFn: (variables: Variables) => Promise<Answer>,
  families: readonly QueryKey[],
) {
  const client = useQueryClient()
  return useWorkspaceMutation({
    mutationFn,
    onSettled: () =>
      inRefreshBatch(client, () => families.forEach((family) => refresh(client, family)), { atOnce: true }),
  })
}

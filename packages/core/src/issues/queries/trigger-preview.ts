import { useQuery } from '@tanstack/react-query'
import { api } from '../../api/client.ts'
import type { IssueTriggerPreviewParams } from '../../api/endpoints/issues.ts'
import { issueKeys } from '../keys.ts'

/** The agent runs that a write would start, shown to the user before it is sent. */
export function useIssueTriggerPreview({
  enabled = true,
  ...write
}: IssueTriggerPreviewParams & { enabled?: boolean }) {
  const { data } = useQuery({
    queryKey: issueKeys.issueTriggerPreview(JSON.stringify(write)),
    queryFn: () => api.previewIssueTrigger(write),
    enabled,
    // Always refetched, because it depends on agents, and there is no event for a write that hasn't been sent.
    staleTime: 0,
  })
  return { isKnown: data !== undefined, totalCount: data?.total_count ?? 0, triggers: data?.triggers ?? [] }
}

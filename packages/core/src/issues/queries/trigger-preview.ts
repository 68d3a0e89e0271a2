import { useQuery } from '@tanstack/react-query'
import { api } from '../../api/client.ts'
import type { IssueTriggerPreviewParams } from '../../api/endpoints/issues.ts'
import { issueKeys } from '../keys.ts'

/** The agent runs that a write would start, for a person to know before it is sent. */
export function useIssueTriggerPreview({
  enabled = true,
  ...write
}: IssueTriggerPreviewParams & { enabled?: boolean }) {
  const { data, isLoading } = useQuery({
    queryKey: issueKeys.issueTriggerPreview(JSON.stringify(write)),
    queryFn: () => api.previewIssueTrigger(write),
    enabled,
    // Agents change, and no event tells what that means for a write that nobody has made yet.
    staleTime: 0,
  })
  return { isLoading, totalCount: data?.total_count ?? 0, triggers: data?.triggers ?? [] }
}

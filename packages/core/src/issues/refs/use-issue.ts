import { useQuery } from '@tanstack/react-query'
import type { Issue } from '../../types/issue.ts'
import { issueDetailOptions } from './issue-detail.ts'
import { visibleRecord } from './use-issue-read-state.ts'

/** An issue by its UUID, to show it outside its own page. Undefined until it has loaded, and if the user can't see it. */
export const useIssue = (workspaceId: string, issueId: string): Issue | undefined =>
  visibleRecord(
    useQuery({ ...issueDetailOptions(workspaceId, issueId), enabled: workspaceId !== '' && issueId !== '' }),
  )

import { mutationOptions, useMutation, useQueryClient, type QueryClient } from '@tanstack/react-query'
import { api } from '../../api/client.ts'
import type { IssueUpdate } from '../../api/endpoints/issues.ts'
import { saveOnce } from '../../api/save-once.ts'
import { refresh } from '../../cache/entries.ts'
import { omit } from '../../lib/omit.ts'
import { useWorkspaceId } from '../../platform/workspace-identity.ts'
import type { Issue } from '../../types/issue.ts'
import { beginIssueWrite } from '../cache/issue-write.ts'
import { issueKeys, issueWriteMutationKey } from '../keys.ts'
import { issueBehavesAs } from '../status-category.ts'
import { shownAtOnce } from './issue-patch.ts'
import { reportAgentIssueDone } from '../star-prompt.ts'

/** Removes an issue from its parent. The stage is its position among the parent's sub-issues, so it goes as well. */
export const REMOVE_PARENT = { parent_issue_id: null, stage: null } as const satisfies IssueUpdate

export interface IssueUpdateInput extends IssueUpdate {
  id: string
  /**
   * The neighbours of the drop position. `position` is then only used for the optimistic update, because the server
   * computes its own.
   */
  move_intent?: { before_id: string | null; after_id: string | null }
}

function updateIssue(id: string, update: IssueUpdate): Promise<Issue> {
  const here = api.here()
  const fields = omit(update, ['title_base', 'description_base', 'expected_revision', 'attachment_ids'])
  return saveOnce(
    fields,
    () => here.updateIssue(id, update),
    () => here.getIssue(id),
  )
}

export const updateIssueOptions = (cache: QueryClient, ws: string) =>
  mutationOptions({
    mutationKey: issueWriteMutationKey(ws),
    mutationFn({ id, move_intent, ...update }: IssueUpdateInput) {
      if (!move_intent) return updateIssue(id, update)
      return api.moveIssue(id, { ...omit(update, ['position']), ...move_intent })
    },
    onMutate: (input) => beginIssueWrite(cache, ws, [input.id], shownAtOnce(omit(input, ['id', 'move_intent']))),
    onSuccess(saved, { status }, write) {
      write.succeed([saved])
      const { id: issueId, assignee_type, assignee_id: agentId } = saved
      if (status && assignee_type === 'agent' && agentId && issueBehavesAs(saved, 'done'))
        reportAgentIssueDone(ws, { agentId, issueId })
    },
    onError: (_error, _input, write) => write?.fail(),
    onSettled(_saved, _error, { id, attachment_ids, duplicate_of_issue_id }) {
      if (attachment_ids?.length) refresh(cache, issueKeys.attachments(id))
      if (duplicate_of_issue_id !== undefined)
        for (const issueId of [id, duplicate_of_issue_id])
          if (issueId) refresh(cache, issueKeys.duplicates(ws, issueId))
    },
  })

/** Updates an issue optimistically in all cached lists. The caller must report failures. */
export const useUpdateIssue = () => useMutation(updateIssueOptions(useQueryClient(), useWorkspaceId()))

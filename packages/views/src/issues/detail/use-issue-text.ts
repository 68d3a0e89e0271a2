import type { IssueUpdate } from '@quorvel/core/api/endpoints/issues.ts'
import { readEntry } from '@quorvel/core/cache/entries.ts'
import { issueKeys } from '@quorvel/core/issues/keys.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { useQueryClient } from '@tanstack/react-query'
import type { TextDraft } from '../../editor/unsaved-text/text-saves.ts'
import { useTextSaves } from '../../editor/unsaved-text/use-text-saves.ts'
import type { UpdateIssueFields } from './use-update-issue-fields.ts'

type IssueTextField = 'title' | 'description'

const fieldsOf = (field: IssueTextField, { text, base, attachmentIds = [] }: TextDraft): IssueUpdate =>
  field === 'title'
    ? { title: text, title_base: base }
    : {
        description: text,
        description_base: base,
        ...(attachmentIds.length > 0 && { attachment_ids: [...attachmentIds] }),
      }

/** Manages edits of an issue's title or description, and saves them. See `useTextSaves` for the options. */
export function useIssueText(
  issue: Issue,
  field: IssueTextField,
  update: UpdateIssueFields,
  options?: { resumesFirst: boolean },
) {
  const cache = useQueryClient()
  const ws = useWorkspaceId()
  const textOf = (record: Issue | undefined) => record?.[field] ?? ''
  return useTextSaves(
    { field, id: issue.id, saved: textOf(issue) },
    {
      read: () => textOf(readEntry(cache, issueKeys.detail(ws, issue.id)) as Issue | undefined),
      send: (draft) =>
        new Promise((resolve, reject) => {
          // Resolves after the page has rendered the saved text. Otherwise the editor would briefly show the previous text, and lose its
          // caret.
          const onSuccess = (saved: Issue) => void setTimeout(resolve, 0, textOf(saved))
          update(fieldsOf(field, draft), { onSuccess, onError: reject })
        }),
    },
    options,
  )
}

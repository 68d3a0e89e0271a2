import { keepPreviousData, useQuery, type QueryKey } from '@tanstack/react-query'
import { api } from '../../api/client.ts'
import type { CommentTriggerPreview } from '../../api/endpoints/comments.ts'
import { useDebounced } from '../../lib/use-debounced.ts'
import { useLatest } from '../../lib/use-latest.ts'
import { useWorkspaceId } from '../../platform/workspace-identity.ts'
import { useIsGuest } from '../../workspace/members.ts'
import { issueKeys } from '../keys.ts'
import { parseMentions } from './comment-mentions.ts'
import type { BlockedTriggerOutcome, TriggerPreviewAgent } from './recipients.ts'

const COMMENT_TRIGGER_PREVIEW_DEBOUNCE_MS = 250
const EMPTY = 'empty'

/** A note is for people alone. */
const isNoteCommentDraft = (markdown: string) => /^\s*\/note(?:\s|$)/.test(markdown)

/** All of a text that decides whom it wakes. */
export function commentTriggerPreviewSignature(markdown: string): string {
  if (markdown.trim() === '' || isNoteCommentDraft(markdown)) return EMPTY
  const tokens = parseMentions(markdown)
    .filter(({ type }) => type !== 'issue')
    .map(({ type, id }) => `${type}:${id}`)
  return `nonempty|${[...new Set(tokens)].join(',')}`
}

interface PreviewOptions {
  issueId: string
  parentId?: string | null | undefined
  editingCommentId?: string | undefined
  content: string
}

export interface TriggerPreviewResult {
  agents: readonly TriggerPreviewAgent[]
  blocked: readonly BlockedTriggerOutcome[]
  hasAllMembersMention: boolean
  /** Whether this is the answer to the text as it stands. */
  isCurrent: boolean
}

const noAgents: readonly TriggerPreviewAgent[] = []
const noneBlocked: readonly BlockedTriggerOutcome[] = []

/** Whether an answer was about the same place, so that it may stand until the next one comes. */
export const queryKeyMatchesPreviewContext = (
  key: QueryKey,
  issueId: string,
  parentKey: string,
  editingKey: string,
): boolean => {
  const context = [...issueKeys.commentTriggerPreview(issueId), parentKey, editingKey]
  return context.every((part, at) => key[at] === part)
}

/** Whom a comment will wake once it is sent. Plain words ask nothing: only mentions change the answer. */
export function useCommentTriggerPreview({
  issueId,
  parentId,
  editingCommentId,
  content,
}: PreviewOptions): TriggerPreviewResult {
  const isGuest = useIsGuest(useWorkspaceId())
  const signature = commentTriggerPreviewSignature(content)
  // An emptied text ends the preview without the delay.
  const delayed = useDebounced(signature, COMMENT_TRIGGER_PREVIEW_DEBOUNCE_MS, EMPTY)
  const latest = useLatest(content)
  const [parentKey, editingKey] = [parentId ?? '', editingCommentId ?? '']
  const read = useQuery({
    queryKey: [...issueKeys.commentTriggerPreview(issueId), parentKey, editingKey, delayed],
    queryFn: () => api.previewCommentTriggers(issueId, latest.current, parentId, editingCommentId),
    enabled: !isGuest && delayed !== EMPTY,
    retry: false,
    staleTime: 0,
    placeholderData: (held: CommentTriggerPreview | undefined, query) =>
      query && queryKeyMatchesPreviewContext(query.queryKey, issueId, parentKey, editingKey)
        ? keepPreviousData(held)
        : undefined,
  })
  const shown = delayed === EMPTY ? undefined : read.data
  return {
    agents: shown?.agents ?? noAgents,
    blocked: shown?.blocked ?? noneBlocked,
    hasAllMembersMention: parseMentions(content).some(({ type, id }) => type === 'all' && id === 'all'),
    isCurrent:
      signature === EMPTY || (delayed !== EMPTY && signature === delayed && read.isSuccess && !read.isPlaceholderData),
  }
}

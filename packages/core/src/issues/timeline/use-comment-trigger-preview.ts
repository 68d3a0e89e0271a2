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

/** The `/note` command marks a comment that starts no agents. */
const isNoteCommentDraft = (markdown: string) => /^\s*\/note(?:\s|$)/.test(markdown)

/** Identifies what in a text decides which agents it starts: its mentions, and whether it is empty or a note. */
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
  /** Whether the result belongs to the current text. */
  isCurrent: boolean
}

const noAgents: readonly TriggerPreviewAgent[] = []
const noneBlocked: readonly BlockedTriggerOutcome[] = []

/** Whether a cached preview is for the same composer, so that it may stay visible while the next one loads. */
export const queryKeyMatchesPreviewContext = (
  key: QueryKey,
  issueId: string,
  parentKey: string,
  editingKey: string,
): boolean => {
  const context = [...issueKeys.commentTriggerPreview(issueId), parentKey, editingKey]
  return context.every((part, at) => key[at] === part)
}

/** Which agents a comment will start. Only mentions change the result, so ordinary typing sends no requests. */
export function useCommentTriggerPreview({
  issueId,
  parentId,
  editingCommentId,
  content,
}: PreviewOptions): TriggerPreviewResult {
  const isGuest = useIsGuest(useWorkspaceId())
  const signature = commentTriggerPreviewSignature(content)
  // An empty text takes effect without the delay.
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

import { issueAttachmentsOptions, issueTimelineOptions } from '@quorvel/core/issues/queries/issue-side-records.ts'
import { collectThreadReplies, repliesByParent } from '@quorvel/core/issues/timeline/timeline-entries.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import type { TimelineEntry } from '@quorvel/core/types/comment.ts'
import { useQuery } from '@tanstack/react-query'
import { useMemo, type ReactNode } from 'react'
import { AttachmentVersionsProvider } from '../deliverables/attachment-versions.tsx'
import { collectDeliverableFiles } from '../deliverables/deliverable-files.ts'
import { collectPreviewSequence, PreviewSequenceProvider } from '../../attachments/viewer/preview-sequence-provider.tsx'

const noEntries: readonly TimelineEntry[] = []

/** Comments as they are read: each thread with its replies. */
function inReadingOrder(entries: readonly TimelineEntry[]): TimelineEntry[] {
  const replies = repliesByParent(entries)
  const known = new Set(entries.map(({ id }) => id))
  const isRoot = ({ type, parent_id }: TimelineEntry) => type === 'comment' && !(parent_id && known.has(parent_id))
  return entries.filter(isRoot).flatMap((root) => [root, ...collectThreadReplies(root.id, replies)])
}

interface IssueFilesProviderProps {
  issue: Issue
  children: ReactNode
}

/** One viewer for all files of an issue: those of its description, then those of its comments. */
export function IssueFilesProvider({ issue, children }: IssueFilesProviderProps) {
  // Both are read by the page's own parts when their turn comes.
  const { data: attachments } = useQuery({ ...issueAttachmentsOptions(issue.id), enabled: false })
  const { data: entries = noEntries } = useQuery({ ...issueTimelineOptions(issue.id), enabled: false })
  const description = issue.description ?? ''
  const items = useMemo(
    () =>
      collectPreviewSequence([
        { id: 'description', content: description, attachments, standalone: false },
        ...inReadingOrder(entries).map(({ id, content, attachments: files }) => ({ id, content, attachments: files })),
      ]),
    [description, attachments, entries],
  )
  const files = useMemo(() => collectDeliverableFiles(entries), [entries])
  return (
    <PreviewSequenceProvider items={items}>
      <AttachmentVersionsProvider files={files}>{children}</AttachmentVersionsProvider>
    </PreviewSequenceProvider>
  )
}

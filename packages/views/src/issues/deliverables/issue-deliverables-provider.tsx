/*
 * Gathers the files of an issue from its description, timeline and list of attachments, and shares
 * them with the viewer, the sidebar section and the overview. useIssueFiles derives two lists from
 * the cached queries: items, which the viewer steps through, and files, which the section and the
 * overview show. The link session hears when the viewer or the overview opens or closes, in order
 * to report when a followed link is done. The provider has to enclose the page, because
 * IssueDeliverables gets its data through the context.
 */
import { issueAttachmentsOptions, issueTimelineOptions } from '@quorvel/core/issues/queries/issue-side-records.ts'
import { collectThreadReplies, repliesByParent } from '@quorvel/core/issues/timeline/timeline-entries.ts'
import { lazyComponent } from '@quorvel/core/lib/lazy-component.tsx'
import type { FileAttachment, TimelineEntry } from '@quorvel/core/types/comment.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { useQuery } from '@tanstack/react-query'
import { createContext, use, useCallback, useMemo, useState, type ReactNode, type RefObject } from 'react'
import { collectPreviewSequence, PreviewSequenceProvider } from '../../attachments/viewer/preview-sequence-provider.tsx'
import type { AttachmentSequenceItem } from '../../editor/attachments/attachment-sequence.ts'
import { endTimelineScroll } from '../timeline/position/scroll-to-comment.ts'
import type { IssueTimelineHandle } from '../timeline/issue-timeline.tsx'
import { AttachmentVersionsProvider } from './attachment-versions.tsx'
import {
  collectDeliverableFiles,
  deliverableInventoryFromAttachments,
  mergeDeliverableSources,
  type DeliverableFile,
} from './deliverable-files.ts'
import { OpenDeliverableOnLoad, useDeliverableLinkSession, useFreshTimelineRead } from './deliverable-link.tsx'
import type { DeliverablesOverviewProps } from './deliverables-overview.tsx'
import { DeliverablesSection } from './deliverables-section.tsx'
import { useCopyDeliverableLink } from './use-copy-deliverable-link.ts'
import { DESCRIPTION_BLOCK, useDeliverableDetails, type DeliverableOrigin } from './use-deliverable-details.tsx'
import { useOpenAttachment } from './use-open-attachment.ts'

/**
 * The dynamic import keeps the overview's code out of the static imports, where only its props
 * type remains. The named export is handed over as default, the shape of a module with a lazy
 * component.
 */
const LazyDeliverablesOverview = lazyComponent<DeliverablesOverviewProps>(async () => ({
  default: (await import('./deliverables-overview.tsx')).DeliverablesOverview,
}))

interface Deliverables {
  files: readonly DeliverableFile[]
  openOverview: () => void
  copyLink: ((filename: string) => void) | undefined
}

/**
 * Null outside the provider, where IssueDeliverables renders nothing.
 */
const DeliverablesContext = createContext<Deliverables | null>(null)

/** The deliverables section in the sidebar of the issue page. */
export function IssueDeliverables() {
  const deliverables = use(DeliverablesContext)
  if (!deliverables) return null
  const { files, openOverview, copyLink } = deliverables
  return <DeliverablesSection files={files} onOpenOverview={openOverview} onCopyLink={copyLink} />
}

interface IssueDeliverablesProviderProps {
  issue: Issue
  /** Used to scroll the page to a file. */
  timeline: RefObject<IssueTimelineHandle | null>
  /** The file named by the link that opened the page. */
  linkedFile?: string | undefined
  onLinkDone?: (() => void) | undefined
  children: ReactNode
}

/** One viewer for all files in the description and comments of an issue, and the overview of the files in its comments. */
export function IssueDeliverablesProvider({
  issue,
  timeline,
  linkedFile,
  onLinkDone,
  children,
}: IssueDeliverablesProviderProps) {
  const { items, files, commentById, dataUpdatedAt, hasInventory } = useIssueFiles(issue)
  // Undefined until the overview is first opened, so that the lazy component isn't rendered
  // before. After that it stays set with open false, which keeps the dialog mounted for its
  // closing transition. The returnKey is the file the viewer was showing, or undefined if the
  // overview was opened from the sidebar.
  const [overview, setOverview] = useState<{ returnKey?: string | undefined; open: boolean }>()
  const session = useDeliverableLinkSession(onLinkDone)
  const copyLink = useCopyDeliverableLink(issue.identifier || issue.id)
  const onLocate = useLocate(timeline)
  const describeItem = useDeliverableDetails({ files, commentById, onLocate, onCopyLink: copyLink })
  const openOverview = useCallback((returnKey?: string) => setOverview({ returnKey, open: true }), [])
  // The function around openOverview drops its arguments. The sidebar passes it straight to
  // onClick, and the click event would otherwise become the returnKey. The memo keeps the context
  // value stable, so that its readers don't render again without need.
  const deliverables = useMemo(
    () => ({ files, openOverview: () => openOverview(), copyLink }),
    [files, openOverview, copyLink],
  )
  return (
    <PreviewSequenceProvider
      items={items}
      describeItem={describeItem}
      onOpenOverview={(key) => {
        // Keeps the key of the current file for the way back. The session is told separately, so
        // that it can tell this move from a plain closing of the viewer.
        openOverview(key)
        session.onOverviewOpenedFromViewer()
      }}
      onOpened={session.onViewerOpened}
      onClosed={session.onViewerClosed}
    >
      <AttachmentVersionsProvider files={files}>
        <DeliverablesContext value={deliverables}>{children}</DeliverablesContext>
      </AttachmentVersionsProvider>
      <Stage>
        {(openFile) => (
          <>
            {overview && (
              <LazyDeliverablesOverview
                open={overview.open}
                onClose={() => {
                  setOverview({ ...overview, open: false })
                  session.onOverviewClosed()
                }}
                identifier={issue.identifier}
                files={files}
                commentById={commentById}
                onLocate={onLocate}
                onCopyLink={copyLink}
                returnKey={overview.returnKey}
                onOpenFile={openFile}
              />
            )}
            {linkedFile !== undefined && (
              <FollowedLink
                key={linkedFile}
                issueId={issue.id}
                name={linkedFile}
                files={files}
                dataUpdatedAt={dataUpdatedAt}
                hasInventory={hasInventory}
                onOpenedInViewer={session.onOpenedInViewer}
                onOpenAlone={openFile}
                onDone={() => onLinkDone?.()}
              />
            )}
          </>
        )}
      </Stage>
    </PreviewSequenceProvider>
  )
}

/** Opens files in the page's viewer, or alone if they aren't part of the page. */
function Stage({ children }: { children: (openFile: (attachment: FileAttachment) => void) => ReactNode }) {
  // Called in a component of its own, below PreviewSequenceProvider, so that the hook can read
  // that provider's context. IssueDeliverablesProvider renders the provider itself and is
  // therefore above it.
  const { open, modal } = useOpenAttachment()
  return (
    <>
      {children(open)}
      {modal}
    </>
  )
}

interface FollowedLinkProps {
  issueId: string
  name: string
  files: readonly DeliverableFile[]
  dataUpdatedAt: number
  /** Whether the issue's list of attachments has loaded. */
  hasInventory: boolean
  onOpenedInViewer: () => void
  onOpenAlone: (attachment: FileAttachment) => void
  onDone: () => void
}

/**
 * Mounted with the file name as its key, so a link to another file starts with fresh state.
 */
function FollowedLink({ issueId, dataUpdatedAt, hasInventory, ...props }: FollowedLinkProps) {
  // A 'ready' timeline is passed on as 'pending' until the list of attachments is there too, or a
  // file of an old comment would be reported as missing. Other results pass through unchanged.
  const read = useFreshTimelineRead(issueId, props.name, dataUpdatedAt)
  // Only the list of attachments has the files of old comments.
  return <OpenDeliverableOnLoad {...props} read={read === 'ready' && !hasInventory ? 'pending' : read} />
}

/** Scrolls the page to a file. */
function useLocate(timeline: RefObject<IssueTimelineHandle | null>) {
  return useCallback(
    (origin: DeliverableOrigin) => {
      // Read when called, because the timeline may mount after this hook has run. Without a
      // scroller the call does nothing.
      const { scroller, jumpTo } = timeline.current ?? {}
      if (!scroller) return
      if (origin.kind === 'comment') jumpTo?.(origin.commentId)
      else {
        // Comes before the jump to the top, where the description is, so that a scroll still under
        // way in the timeline doesn't move the page again.
        endTimelineScroll(scroller)
        scroller.scrollTo({ top: 0 })
      }
    },
    [timeline],
  )
}

/**
 * Shared constants instead of a new [] on each render, which would make the memos in useIssueFiles
 * run every time.
 */
const noEntries: readonly TimelineEntry[] = []
const noAttachments: readonly FileAttachment[] = []

/** Cached by record, so that a new comment only needs its own text parsed. */
const itemsOfComment = new WeakMap<TimelineEntry, AttachmentSequenceItem[]>()

/**
 * The cache goes by the identity of the record, so an edited comment has to arrive as a new object
 * to be parsed again. The returned array is shared between calls and must not be changed.
 */
function commentItems(entry: TimelineEntry): AttachmentSequenceItem[] {
  const held = itemsOfComment.get(entry)
  if (held) return held
  const { id, content, attachments } = entry
  const items = collectPreviewSequence([{ id, content, attachments }])
  itemsOfComment.set(entry, items)
  return items
}

/** Comments in reading order: each thread with its replies. */
function inReadingOrder(entries: readonly TimelineEntry[]): TimelineEntry[] {
  const replies = repliesByParent(entries)
  const known = new Set(entries.map(({ id }) => id))
  // A reply whose parent isn't among the entries counts as a root, so that its files aren't lost.
  // With c1, its reply c2, and c3 whose parent c9 is absent, the roots are c1 and c3 and the order
  // is c1, c2, c3.
  const isRoot = ({ type, parent_id }: TimelineEntry) => type === 'comment' && !(parent_id && known.has(parent_id))
  return entries.filter(isRoot).flatMap((root) => [root, ...collectThreadReplies(root.id, replies)])
}

function useIssueFiles(issue: Issue) {
  // Disabled here, because other parts of the page fetch both.
  const inventory = useQuery({ ...issueAttachmentsOptions(issue.id), enabled: false })
  // A disabled query still follows the cache, so this component renders again when another part of
  // the page has fetched the data.
  const timeline = useQuery({ ...issueTimelineOptions(issue.id), enabled: false })
  const { data: attachments = noAttachments } = inventory
  const { data: entries = noEntries, dataUpdatedAt } = timeline
  const content = issue.description ?? ''

  const items = useMemo(() => {
    const description = collectPreviewSequence([{ id: DESCRIPTION_BLOCK, content, attachments, standalone: false }])
    // A Map keeps the order of insertion, so the viewer goes through the description first and the
    // comments after it.
    const byKey = new Map(description.map((item) => [item.key, item]))
    // A file that appears in several texts counts where it appears first.
    for (const item of inReadingOrder(entries).flatMap(commentItems))
      if (!byKey.has(item.key)) byKey.set(item.key, item)
    return [...byKey.values()]
  }, [content, attachments, entries])
  // Built from both sources, each of which is empty until it loads, so files appear as soon as one
  // of them has arrived.
  const files = useMemo(
    () => collectDeliverableFiles(mergeDeliverableSources(deliverableInventoryFromAttachments(attachments), entries)),
    [attachments, entries],
  )
  // Keeps the comments only, since the overview looks up a file's comment here by its comment_id.
  const commentById = useMemo(
    () => new Map(entries.filter(({ type }) => type === 'comment').map((entry) => [entry.id, entry])),
    [entries],
  )
  // A query stops being pending on an error as well as on data, so a list that fails to load
  // doesn't keep a followed link waiting.
  return { items, files, commentById, dataUpdatedAt, hasInventory: !inventory.isPending }
}

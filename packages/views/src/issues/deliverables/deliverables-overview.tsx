/*
 * Shows the files from an issue's comments as a full-window dialog of tiles. The files pass
 * through displayDeliverableFiles, then the chosen filter, and are then grouped by comment and
 * sorted by time; the counts and the total size in the header come from the list before the
 * filter. The filter is the only state kept here. Whether the dialog is open belongs to the
 * parent, so each way out calls onClose first, and the jump to a comment, a file or the viewer
 * follows.
 */
import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { ActorType } from '@quorvel/core/types/actor.ts'
import type { FileAttachment, TimelineEntry } from '@quorvel/core/types/comment.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Dialog, DialogContent, DialogDescription, DialogTitle } from '@quorvel/ui/components/dialog.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { SegmentedToggle } from '@quorvel/ui/components/segmented.tsx'
import { formatBytes } from '@quorvel/ui/lib/format-bytes.ts'
import { LayoutGrid, Link, LocateFixed, X } from 'lucide-react'
import { useId, useMemo, useRef, useState, type KeyboardEvent } from 'react'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { usePreviewSequence } from '../../attachments/viewer/preview-sequence-context.ts'
import { fileTypeLabel } from '../../editor/attachments/file-icon.tsx'
import { useImmersiveMode } from '../../platform/immersive-mode.ts'
import { dragsWindow } from '../../platform/window-drag.ts'
import { DeliveredAgo } from './actor-line.tsx'
import { VersionBadge } from './attachment-versions.tsx'
import {
  deliverableCategory,
  displayDeliverableFiles,
  versionOf,
  type DeliverableCategory,
  type DeliverableFile,
} from './deliverable-files.ts'
import { DeliverableThumbnail } from './deliverable-thumbnail.tsx'
import { fileLabel } from './deliverables-section.tsx'
import type { DeliverableOrigin } from './use-deliverable-details.tsx'

export interface DeliverablesOverviewProps {
  open: boolean
  onClose: () => void
  /** The identifier, such as "ABC-12". */
  identifier: string
  files: readonly DeliverableFile[]
  /**
   * Gives a group its comment. Files whose comment id is not in here still get a group, headed by
   * their uploader.
   */
  commentById: ReadonlyMap<string, TimelineEntry>
  onLocate: (origin: DeliverableOrigin) => void
  /**
   * Without it the tiles have no copy button.
   */
  onCopyLink?: ((filename: string) => void) | undefined
  /** The file to return to in the viewer. */
  returnKey?: string | undefined
  onOpenFile: (attachment: FileAttachment) => void
}

/** Full-window overview of all files in the comments of an issue. */
export function DeliverablesOverview(props: DeliverablesOverviewProps) {
  const { open, onClose, returnKey } = props
  // Follows open rather than mounting, because the parent keeps this component mounted after the
  // dialog closes.
  useImmersiveMode(open)
  // Takes the initial focus itself, so that key presses reach onKeyDown at once and no button
  // starts out focused.
  const popup = useRef<HTMLDivElement>(null)
  const { openAt } = usePreviewSequence()
  // Lets G lead back to the file in the viewer from which the overview was opened. An overview
  // opened from the sidebar has no returnKey, and G does nothing there.
  const goBack = (event: KeyboardEvent) => {
    const { key, repeat, metaKey, ctrlKey, altKey, shiftKey } = event
    // A repeat is ignored, so that holding down the G that opened the overview doesn't send the
    // user straight back. toLowerCase accepts the key with Caps Lock on.
    if (returnKey === undefined || key.toLowerCase() !== 'g' || repeat) return
    // Leaves combinations such as Ctrl+G to the browser.
    if (metaKey || ctrlKey || altKey || shiftKey) return
    event.preventDefault()
    // Closes before opening, so that the parent has recorded the end of the overview when the
    // viewer reports that it is open.
    onClose()
    openAt(returnKey)
  }
  return (
    <Dialog
      open={open}
      onOpenChange={(next) => {
        // Only closing is passed on. Opening is up to the parent, which sets open.
        if (!next) onClose()
      }}
    >
      <DialogContent
        ref={popup}
        initialFocus={popup}
        showCloseButton={false}
        onKeyDown={goBack}
        className="top-0 left-0 block size-full max-h-none max-w-none translate-none overflow-hidden rounded-none border-0 bg-[oklch(0.13_0.005_268/0.94)] p-0 shadow-none backdrop-blur-xl transition-opacity data-ending-style:scale-100 data-starting-style:scale-100 sm:max-w-none"
      >
        <OverviewBody {...props} />
      </DialogContent>
    </Dialog>
  )
}

type Filter = 'all' | DeliverableCategory

function OverviewBody({
  onClose,
  identifier,
  files,
  commentById,
  onLocate,
  onCopyLink,
  onOpenFile,
}: DeliverablesOverviewProps) {
  const { t } = useT('issues')
  const [filter, setFilter] = useState<Filter>('all')
  const shown = useMemo(() => displayDeliverableFiles(files), [files])
  // Recomputed on a change of filter, while shown keeps its identity as long as files does.
  const groups = useMemo(() => groupByComment(shown, filter, commentById), [shown, filter, commentById])
  // Adds up the newest version of each file, not the older ones. A missing size counts as 0 and a
  // negative one can't lower the sum: 2048, undefined and -1 give 2048.
  const totalSize = shown.reduce((sum, { latest }) => sum + Math.max(0, latest.size_bytes ?? 0), 0)
  const count = shown.length
  // Counts over shown, not over the filtered groups, so that the numbers stay put while the user
  // switches filters.
  const countOf = (category: DeliverableCategory) =>
    shown.filter(({ latest }) => deliverableCategory(latest) === category).length
  // The as const makes this a pair of key and content instead of an array of mixed values. The
  // span needs its own key because it is an element inside an array.
  const option = (key: Filter, label: string, amount: number) =>
    [
      key,
      <span key={key} className="flex items-center gap-1.5">
        {label}
        <span className="text-faint-foreground tabular-nums">{amount}</span>
      </span>,
    ] as const
  return (
    <div className="theme-dark flex size-full flex-col text-foreground">
      <header className="flex min-h-14 flex-none flex-wrap items-center gap-x-4 gap-y-2 px-4 py-2" style={dragsWindow}>
        <div className="flex min-w-0 flex-1 items-center gap-3">
          <LayoutGrid size={18} aria-hidden className="flex-none text-muted-foreground" />
          <div className="min-w-0">
            <DialogTitle className="truncate text-title-sm">
              {t(($) => $.deliverables.overview_title, { identifier })}
            </DialogTitle>
            <DialogDescription className="text-caption">
              {totalSize > 0
                ? t(($) => $.deliverables.overview_summary_with_size, { count, size: formatBytes(totalSize) })
                : t(($) => $.deliverables.overview_summary, { count })}
            </DialogDescription>
          </div>
        </div>
        <div className="flex-none [-webkit-app-region:no-drag]">
          <SegmentedToggle<Filter>
            label={t(($) => $.deliverables.filter)}
            value={filter}
            onChange={setFilter}
            options={[
              option(
                'all',
                t(($) => $.deliverables.filter_all),
                count,
              ),
              option(
                'image',
                t(($) => $.deliverables.filter_image),
                countOf('image'),
              ),
              option(
                'document',
                t(($) => $.deliverables.filter_document),
                countOf('document'),
              ),
              option(
                'video',
                t(($) => $.deliverables.filter_video),
                countOf('video'),
              ),
              option(
                'other',
                t(($) => $.deliverables.filter_misc),
                countOf('other'),
              ),
            ]}
          />
        </div>
        <div className="flex flex-1 justify-end">
          <IconButton
            size="icon"
            label={t(($) => $.deliverables.overview_close)}
            tooltipSide="bottom"
            onClick={onClose}
            className="[-webkit-app-region:no-drag]"
          >
            <X size={18} />
          </IconButton>
        </div>
      </header>
      <div className="min-h-0 flex-1 overflow-y-auto px-6 pt-2 pb-10">
        {groups.length === 0 ? (
          <p className="pt-24 text-center text-body text-muted-foreground">{t(($) => $.deliverables.overview_empty)}</p>
        ) : (
          <div className="mx-auto flex max-w-6xl flex-col gap-8">
            {groups.map((group) => (
              <CommentGroup
                key={group.id}
                group={group}
                onLocate={() => {
                  // The dialog covers the whole window, so it has to go before the page scrolls to
                  // the comment.
                  onClose()
                  onLocate({ kind: 'comment', commentId: group.id })
                }}
                onCopyLink={onCopyLink}
                onOpenFile={(attachment) => {
                  // The same order as for a comment: the dialog is told to close, then the file
                  // opens.
                  onClose()
                  onOpenFile(attachment)
                }}
              />
            ))}
          </div>
        )}
      </div>
    </div>
  )
}

interface FileGroup {
  /** The id of the comment. Empty for files without a comment. */
  id: string
  /**
   * Undefined for files without a comment and for a comment that commentById doesn't have. The
   * button to locate it is left out then.
   */
  comment: TimelineEntry | undefined
  /** The comment's files, oldest first. */
  files: DeliverableFile[]
}

/**
 * The time by which a group is sorted: that of the comment, or else that of its first file. With
 * neither it is '', which sorts before every timestamp.
 */
const startOf = ({ comment, files }: FileGroup) => comment?.created_at ?? files[0]?.latest.created_at ?? ''

/** Groups the files by comment. The comments are sorted by time, like on the page. */
function groupByComment(
  shown: readonly DeliverableFile[],
  filter: Filter,
  commentById: ReadonlyMap<string, TimelineEntry>,
): FileGroup[] {
  // Judges a file by its newest version, as the counts in the header do, so that the number on a
  // filter matches the tiles it shows.
  const wanted = filter === 'all' ? shown : shown.filter(({ latest }) => deliverableCategory(latest) === filter)
  // A file belongs to the comment of its newest version: with version 1 in c1 and version 2 in c2,
  // it appears under c2 alone. Map.groupBy keeps the incoming order, which is newest first, and
  // toReversed turns it round. Files without a comment share the key '', so the ids stay unique as
  // React keys.
  return [...Map.groupBy(wanted, ({ latest }) => latest.comment_id ?? '')]
    .map(([id, files]) => ({ id, comment: commentById.get(id), files: files.toReversed() }))
    .toSorted((one, other) => {
      // Compares the timestamps as text. That matches their order in time as long as they share
      // one ISO format and time zone: '2026-03-01T10:01:00Z' comes before '2026-03-01T10:02:00Z'.
      // Groups with equal times keep their order, because the sort is stable.
      const [before, after] = [startOf(one), startOf(other)]
      return before < after ? -1 : before > after ? 1 : 0
    })
}

interface CommentGroupProps extends Pick<DeliverablesOverviewProps, 'onCopyLink' | 'onOpenFile'> {
  group: FileGroup
  onLocate: () => void
}

function CommentGroup({ group, onLocate, onCopyLink, onOpenFile }: CommentGroupProps) {
  const { t } = useT('issues')
  const { getActorName } = useActorName()
  const headingId = useId()
  const { comment, files } = group
  // The oldest file speaks for the group if the comment isn't known.
  const first = files[0]?.latest
  // The comment's actor goes before the uploader of the file, and 'system' is the last resort.
  const actorType = comment?.actor_type ?? (first?.uploader_type as ActorType | undefined) ?? 'system'
  const actorId = comment?.actor_id ?? first?.uploader_id ?? ''
  // A name on the comment itself is used as it is. Otherwise the name is looked up by type and id.
  const name = comment?.actor_name ?? getActorName(actorType, actorId)
  return (
    <section aria-labelledby={headingId}>
      <div className="mb-3 flex items-center gap-2">
        <ActorAvatar actorType={actorType} actorId={actorId} size="sm" profileLink={false} />
        <h3 id={headingId} className="truncate text-label font-medium">
          {t(($) => $.deliverables.group_comment_by, { name })}
        </h3>
        <DeliveredAgo time={comment?.created_at ?? first?.created_at} />
        {comment && (
          <Button variant="ghost" size="xs" onClick={onLocate}>
            <LocateFixed size={14} />
            {t(($) => $.deliverables.locate_comment)}
          </Button>
        )}
      </div>
      <div className="grid grid-cols-[repeat(auto-fill,minmax(min(200px,100%),1fr))] gap-4">
        {files.map((file) => (
          <FileTile
            key={file.key}
            file={file}
            onOpen={() => onOpenFile(file.latest)}
            onCopyLink={onCopyLink && (() => onCopyLink(file.latest.filename))}
          />
        ))}
      </div>
    </section>
  )
}

interface FileTileProps {
  file: DeliverableFile
  onOpen: () => void
  onCopyLink: (() => void) | undefined
}

/**
 * The copy button lies beside the main button and not inside it, because HTML doesn't allow a
 * button within a button. It appears on hover or keyboard focus within the tile, and stays visible
 * with a coarse pointer such as a finger.
 */
function FileTile({ file, onOpen, onCopyLink }: FileTileProps) {
  const { t } = useT('issues')
  const { id, filename, size_bytes = 0 } = file.latest
  // Dropping the falsy parts removes an empty type label and the false of a missing or zero size,
  // so that no separator is left hanging. If both are gone, meta is '' and its line isn't
  // rendered.
  const meta = [fileTypeLabel(filename), size_bytes > 0 && formatBytes(size_bytes)].filter(Boolean).join(' · ')
  return (
    <div className="group/tile relative">
      <button
        type="button"
        aria-label={fileLabel(file, t)}
        title={filename}
        onClick={onOpen}
        className="flex w-full flex-col gap-2 rounded-md text-left outline-offset-4"
      >
        <span className="block aspect-16/10 w-full overflow-hidden rounded-md border border-border group-hover/tile:border-muted-foreground">
          <DeliverableThumbnail attachment={file.latest} />
        </span>
        <span className="flex w-full items-center gap-1.5 text-label font-normal">
          <span className="truncate">{filename}</span>
          {file.versions.length > 1 && <VersionBadge version={versionOf(file, id)} />}
        </span>
        {meta && <span className="-mt-1.5 text-caption text-muted-foreground">{meta}</span>}
      </button>
      {onCopyLink && (
        <div className="absolute top-1.5 right-1.5 opacity-0 group-hover/tile:opacity-100 group-has-focus-visible/tile:opacity-100 pointer-coarse:opacity-100">
          <IconButton
            size="icon-xs"
            variant="secondary"
            label={t(($) => $.deliverables.copy_link)}
            onClick={onCopyLink}
          >
            <Link />
          </IconButton>
        </div>
      )}
    </div>
  )
}

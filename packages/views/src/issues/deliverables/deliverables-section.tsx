/*
 * Lists the newest files of an issue in the sidebar, images as a grid and the others as rows. The
 * files pass through displayDeliverableFiles, are split by preview kind, and each part is cut to
 * its own limit; the button in the header leads to the overview with the rest. A click opens the
 * newest version through useOpenAttachment, whose modal is rendered at the end of the section. The
 * overview's tiles use fileLabel too, so that both places name a file in the same way.
 */
import { getPreviewKind } from '@quorvel/core/attachments/preview-kind.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT, type Lookup } from '@quorvel/core/lib/use-t.ts'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { formatBytes } from '@quorvel/ui/lib/format-bytes.ts'
import { LayoutGrid, Link } from 'lucide-react'
import { createElement, useMemo, useState } from 'react'
import { fileIcon } from '../../editor/attachments/file-icon.tsx'
import { IssueSidebarCollapsible } from '../sidebar/issue-sidebar-frame.tsx'
import { IssueSidebarSectionHeader } from '../sidebar/issue-sidebar-section-header.tsx'
import { VersionBadge } from './attachment-versions.tsx'
import { displayDeliverableFiles, versionOf, type DeliverableFile } from './deliverable-files.ts'
import { DeliverableThumbnail } from './deliverable-thumbnail.tsx'
import { useOpenAttachment } from './use-open-attachment.ts'

/**
 * Fills two rows of the grid, which has three columns.
 */
const RECENT_IMAGES = 6
const RECENT_FILES = 5

interface DeliverablesSectionProps {
  /** All files, newest first. */
  files: readonly DeliverableFile[]
  onOpenOverview: () => void
  /**
   * Without it the rows have no link button, and their size stays visible on hover.
   */
  onCopyLink?: ((filename: string) => void) | undefined
}

/** Sidebar section with the newest files of an issue's comments. */
export function DeliverablesSection({ files, onOpenOverview, onCopyLink }: DeliverablesSectionProps) {
  const { t } = useT('issues')
  const [open, setOpen] = useState(true)
  // The modal has to be rendered below, or a file that opens on its own has no place to appear.
  const { open: openFile, modal } = useOpenAttachment()
  const shown = useMemo(() => displayDeliverableFiles(files), [files])
  // Comes after the hooks, which have to run on each render even if there is nothing to show.
  if (shown.length === 0) return null

  // Object.groupBy leaves out a key that got no files, hence the two defaults. It keeps the order
  // of shown, so both parts stay newest first.
  const { image = [], other = [] } = Object.groupBy(shown, ({ latest }) =>
    getPreviewKind(latest.content_type ?? '', latest.filename) === 'image' ? 'image' : 'other',
  )
  // Cuts from the front, where the newest files are. With 8 images and 3 other files, 6 + 3 = 9 of
  // 11 are shown, so countWhenOpen below is true. With 2 images and 3 others nothing is left out,
  // and it is false.
  const [images, others] = [image.slice(0, RECENT_IMAGES), other.slice(0, RECENT_FILES)]
  return (
    <section>
      <IssueSidebarSectionHeader
        title={t(($) => $.deliverables.section_title)}
        open={open}
        onOpenChange={setOpen}
        count={shown.length}
        countWhenOpen={images.length + others.length < shown.length}
        actions={
          <IconButton
            size="icon-xs"
            label={t(($) => $.deliverables.view_all, { count: shown.length })}
            onClick={onOpenOverview}
          >
            <LayoutGrid />
          </IconButton>
        }
      />
      <IssueSidebarCollapsible open={open}>
        {images.length > 0 && (
          <div className="grid grid-cols-3 gap-1.5 px-5 py-1">
            {images.map((file) => (
              <DeferredTooltip
                key={file.key}
                content={file.latest.filename}
                trigger={
                  <button
                    type="button"
                    aria-label={fileLabel(file, t)}
                    onClick={() => openFile(file.latest)}
                    className="aspect-4/3 overflow-hidden rounded-sm border border-surface-border hover:opacity-85"
                  >
                    <DeliverableThumbnail attachment={file.latest} showTypeLabel={false} />
                  </button>
                }
              />
            ))}
          </div>
        )}
        {others.map((file) => (
          <FileRow
            key={file.key}
            file={file}
            onOpen={() => openFile(file.latest)}
            onCopyLink={onCopyLink && (() => onCopyLink(file.latest.filename))}
          />
        ))}
      </IssueSidebarCollapsible>
      {modal}
    </section>
  )
}

/** Name of a file, with the visible version if it has several. `t` is for the namespace "issues". */
export function fileLabel(file: DeliverableFile, t: Lookup): string {
  // The id is that of the newest version, so the label carries its number: report.txt uploaded
  // twice becomes "report.txt, version 2". A single upload gives the bare name.
  const { id, filename: name } = file.latest
  return file.versions.length > 1
    ? t(($) => $.deliverables.file_with_version, { name, version: versionOf(file, id) })
    : name
}

interface FileRowProps {
  file: DeliverableFile
  onOpen: () => void
  onCopyLink?: (() => void) | undefined
}

/**
 * The size and the link button share the right edge of the row. On hover, on keyboard focus and
 * with a coarse pointer the size gives way to the button. It turns invisible instead of being
 * removed, so that it keeps its space and the file name doesn't shift. If onCopyLink is missing,
 * the size is never hidden.
 */
function FileRow({ file, onOpen, onCopyLink }: FileRowProps) {
  const { t } = useT('issues')
  // A missing size becomes 0, and a size of 0 isn't shown.
  const { id, filename, content_type = '', size_bytes = 0 } = file.latest
  return (
    <div className="group/file relative mx-3">
      <DeferredTooltip
        content={filename}
        trigger={
          <button
            type="button"
            aria-label={fileLabel(file, t)}
            onClick={onOpen}
            className="flex h-8 w-full items-center gap-2 rounded-sm px-2 text-left text-label font-normal -outline-offset-2 hover:bg-surface-hover"
          >
            {createElement(fileIcon(content_type, filename), {
              size: 16,
              'aria-hidden': true,
              className: 'flex-none text-muted-foreground',
            })}
            <span className="truncate">{filename}</span>
            {file.versions.length > 1 && <VersionBadge version={versionOf(file, id)} />}
            {size_bytes > 0 && (
              <span
                className={cn(
                  'ml-auto flex-none text-caption text-faint-foreground tabular-nums',
                  onCopyLink &&
                    'group-hover/file:invisible group-has-focus-visible/file:invisible pointer-coarse:invisible',
                )}
              >
                {formatBytes(size_bytes)}
              </span>
            )}
          </button>
        }
      />
      {onCopyLink && (
        <div className="absolute inset-y-0 right-1 flex items-center opacity-0 group-hover/file:opacity-100 group-has-focus-visible/file:opacity-100 pointer-coarse:opacity-100">
          <IconButton
            size="icon-xs"
            label={t(($) => $.deliverables.copy_link)}
            onClick={onCopyLink}
            className="bg-surface-hover"
          >
            <Link />
          </IconButton>
        </div>
      )}
    </div>
  )
}

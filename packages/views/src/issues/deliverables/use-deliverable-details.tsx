/*
 * Connects a file open in the viewer with what the issue page knows about it. The hook returns a
 * function that takes a viewer item, looks up the comment by the item's block and the file by its
 * attachment, and builds the title, info panel and actions from what it finds. A failed lookup
 * only drops the parts that depend on it. The switcher and the info panel are separate chunks,
 * loaded through dynamic imports.
 */
import { lazyComponent } from '@quorvel/core/lib/lazy-component.tsx'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { TimelineEntry } from '@quorvel/core/types/comment.ts'
import type { PreviewItemControls, PreviewItemDetails } from '../../attachments/viewer/preview-sequence-provider.tsx'
import type { AttachmentSequenceItem } from '../../editor/attachments/attachment-sequence.ts'
import { versionOf, type DeliverableFile } from './deliverable-files.ts'
import type { DeliverableInfoProps } from './deliverable-info.tsx'
import type { VersionSwitcherProps } from './version-switcher.tsx'

const LazyVersionSwitcher = lazyComponent<VersionSwitcherProps>(async () => ({
  default: (await import('./version-switcher.tsx')).VersionSwitcher,
}))
const LazyDeliverableInfo = lazyComponent<DeliverableInfoProps>(async () => ({
  default: (await import('./deliverable-info.tsx')).DeliverableInfo,
}))

/** The place on the page where a file is shown. */
export type DeliverableOrigin = { kind: 'comment'; commentId: string } | { kind: 'description' }

/** The name of the description in the viewer's sequence of files. */
export const DESCRIPTION_BLOCK = 'description'

interface DeliverableDetailsOptions {
  files: readonly DeliverableFile[]
  commentById: ReadonlyMap<string, TimelineEntry>
  onLocate: (origin: DeliverableOrigin) => void
  onCopyLink: ((filename: string) => void) | undefined
}

/** Returns the details that the issue page adds to the file viewer: a file's versions, origin and link. */
export function useDeliverableDetails({ files, commentById, onLocate, onCopyLink }: DeliverableDetailsOptions) {
  const { t } = useT('issues')
  return (item: AttachmentSequenceItem, controls: PreviewItemControls): PreviewItemDetails => {
    const { attachment, blockId = '' } = item
    const comment = commentById.get(blockId)
    const isInDescription = blockId === DESCRIPTION_BLOCK
    // Stays undefined if the block is neither the description nor a comment in the map, and then
    // no locate action is offered.
    const origin: DeliverableOrigin | undefined = isInDescription
      ? { kind: 'description' }
      : comment && { kind: 'comment', commentId: comment.id }
    // Searches all versions of each file, because the viewer may show an older one.
    const file = attachment && files.find(({ versions }) => versions.some(({ id }) => id === attachment.id))
    // Counts from one, as the switcher compares it with index + 1: the second of three versions
    // gives 2 of 3. The 0 is never shown, because both uses of it check for a file first.
    const version = file && attachment ? versionOf(file, attachment.id) : 0
    const locate = origin && {
      label: isInDescription ? t(($) => $.deliverables.locate_description) : t(($) => $.deliverables.locate_comment),
      onSelect: () => onLocate(origin),
    }
    return {
      ...(file &&
        file.versions.length > 1 && {
          titleAccessory: <LazyVersionSwitcher file={file} version={version} controls={controls} />,
        }),
      info: (
        <LazyDeliverableInfo
          item={item}
          controls={controls}
          comment={comment}
          isInDescription={isInDescription}
          version={file && { number: version, total: file.versions.length }}
          locate={
            locate && {
              label: locate.label,
              // The viewer closes before the page moves to the origin. The separate `locate` entry
              // below only moves, without closing anything itself.
              onSelect: () => {
                controls.close()
                locate.onSelect()
              },
            }
          }
        />
      ),
      ...(locate && { locate }),
      ...(file &&
        onCopyLink && {
          copyLink: {
            label: t(($) => $.deliverables.copy_link),
            // Uses the latest name even while an older version is on screen.
            onSelect: () => onCopyLink(file.latest.filename),
          },
        }),
    }
  }
}

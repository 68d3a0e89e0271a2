import { canOpenPreview, getPreviewKind } from '@quorvel/core/attachments/preview-kind.ts'
import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useMemo, useState, type ReactNode } from 'react'
import { toast } from 'sonner'
import {
  collectAttachmentSequence,
  type AttachmentSequenceBlock,
  type AttachmentSequenceItem,
} from '../../editor/attachments/attachment-sequence.ts'
import type { PreviewAction } from './preview-panel.tsx'
import { PreviewSequenceContext, type PreviewSequence } from './preview-sequence-context.ts'
import type { PreviewSource } from './preview-source.ts'
import { LazyAttachmentPreviewModal, LazyPreviewImagePrefetch } from './use-attachment-preview.tsx'

/** Returns the files of a page that the viewer can open, in reading order. */
export const collectPreviewSequence = (
  blocks: readonly (AttachmentSequenceBlock | null | undefined)[],
): AttachmentSequenceItem[] =>
  collectAttachmentSequence(blocks, (contentType, filename, hasRecord) =>
    canOpenPreview(getPreviewKind(contentType, filename), hasRecord),
  )

export const toPreviewSource = ({
  attachment,
  url,
  filename,
  imageByConstruction,
}: AttachmentSequenceItem): PreviewSource =>
  attachment
    ? { kind: 'full', attachment }
    : { kind: 'url', url, filename, ...(imageByConstruction && { forceKind: 'image' }) }

export const isImageItem = ({ attachment, url, filename, imageByConstruction }: AttachmentSequenceItem): boolean =>
  imageByConstruction || getPreviewKind(attachment?.content_type ?? '', filename || url) === 'image'

/** Functions with which a page can control the open viewer. */
export interface PreviewItemControls {
  items: readonly AttachmentSequenceItem[]
  /** Shows another file. Returns false if the viewer doesn't contain it. */
  goTo: (key: string) => boolean
  close: () => void
}

/** Additional controls and information that a page provides for one of its files. */
export interface PreviewItemDetails {
  titleAccessory?: ReactNode
  info?: ReactNode
  /** Shows where the file comes from. The viewer is closed first. */
  locate?: PreviewAction
  copyLink?: PreviewAction
}

interface PreviewSequenceProviderProps {
  /** The files of the page, in the order in which they are displayed. */
  items: readonly AttachmentSequenceItem[]
  describeItem?: (item: AttachmentSequenceItem, controls: PreviewItemControls) => PreviewItemDetails
  /** Called with the key of the currently open file. */
  onOpenOverview?: (key: string) => void
  onOpened?: () => void
  onClosed?: () => void
  children: ReactNode
}

type Direction = -1 | 1

/** The state of the open viewer. `items` doesn't change while it is open, even if the page gets new files. */
interface PreviewVisit {
  items: readonly AttachmentSequenceItem[]
  index: number
  /** The key of a file that stays visible even if it can't be loaded. */
  pinnedKey: string | undefined
  direction: Direction
  /** The keys of images that could not be loaded. */
  broken: ReadonlySet<string>
}

/** Returns the index of the next file that isn't broken, or undefined at the end of the list. */
function step({ items, index, broken }: PreviewVisit, direction: Direction): number | undefined {
  for (let next = index + direction; next >= 0 && next < items.length; next += direction)
    if (!broken.has(items[next]!.key)) return next
  return undefined
}

/** Provides a viewer for all files of a page. */
export function PreviewSequenceProvider({
  items,
  describeItem,
  onOpenOverview,
  onOpened,
  onClosed,
  children,
}: PreviewSequenceProviderProps) {
  const { t } = useT('editor')
  const [visit, setVisit] = useState<PreviewVisit>()
  const [isOpen, setOpen] = useState(false)
  const [isInfoOpen, setInfoOpen] = useState(false)

  const latest = useLatest({ items, onOpened })
  const sequence = useMemo<PreviewSequence>(
    () => ({
      openAt: (key, { stayOnError = false } = {}) => {
        const index = latest.current.items.findIndex((item) => item.key === key)
        if (index < 0) return false
        const pinnedKey = stayOnError ? key : undefined
        setVisit({ items: [...latest.current.items], index, pinnedKey, direction: 1, broken: new Set() })
        setOpen(true)
        latest.current.onOpened?.()
        return true
      },
    }),
    [latest],
  )

  const current = visit?.items[visit.index]
  const previous = visit && step(visit, -1)
  const next = visit && step(visit, 1)
  const goToIndex = (index: number, direction: Direction) => setVisit((held) => held && { ...held, index, direction })
  const close = () => setOpen(false)

  const goTo = (key: string) => {
    const index = visit?.items.findIndex((item) => item.key === key) ?? -1
    if (!visit || index < 0) return false
    if (index !== visit.index) goToIndex(index, index > visit.index ? 1 : -1)
    return true
  }

  const onImageError = () => {
    if (!visit || !current || visit.broken.has(current.key)) return
    const marked = { ...visit, broken: new Set(visit.broken).add(current.key) }
    if (current.key === visit.pinnedKey) {
      setVisit(marked)
      return
    }
    // The id prevents a second toast: the displayed image and the hidden one that decodes it can both report the same
    // error.
    toast.error(
      t(($) => $.image.unavailable),
      { id: `unavailable ${current.key}` },
    )
    const back: Direction = visit.direction === 1 ? -1 : 1
    const onward = step(marked, visit.direction)
    const index = onward ?? step(marked, back) ?? visit.index
    setVisit({ ...marked, index, direction: onward === undefined && index !== visit.index ? back : visit.direction })
  }

  const details = visit && current ? describeItem?.(current, { items: visit.items, goTo, close }) : undefined
  const locate = details?.locate
  return (
    <PreviewSequenceContext value={sequence}>
      {children}
      {visit && current && (
        <LazyAttachmentPreviewModal
          source={toPreviewSource(current)}
          open={isOpen}
          onClose={close}
          onExitComplete={() => {
            setVisit(undefined)
            onClosed?.()
          }}
          sequence={
            visit.items.length > 1
              ? {
                  index: visit.index,
                  total: visit.items.length,
                  onPrev: previous === undefined ? undefined : () => goToIndex(previous, -1),
                  onNext: next === undefined ? undefined : () => goToIndex(next, 1),
                }
              : undefined
          }
          onImageError={onImageError}
          imageFailed={visit.broken.has(current.key)}
          titleAccessory={details?.titleAccessory}
          info={
            details?.info
              ? { content: details.info, open: isInfoOpen, onToggle: () => setInfoOpen(!isInfoOpen) }
              : undefined
          }
          locate={
            locate && {
              label: locate.label,
              onSelect: () => {
                close()
                locate.onSelect()
              },
            }
          }
          copyLink={details?.copyLink}
          onOpenOverview={
            onOpenOverview &&
            (() => {
              close()
              onOpenOverview(current.key)
            })
          }
        />
      )}
      {isOpen &&
        [previous, next].map((index) => {
          const item = index === undefined ? undefined : visit?.items[index]
          return item && isImageItem(item) && <LazyPreviewImagePrefetch key={item.key} source={toPreviewSource(item)} />
        })}
    </PreviewSequenceContext>
  )
}

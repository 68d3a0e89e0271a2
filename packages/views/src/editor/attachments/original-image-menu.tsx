/*
 * Renders a menu at a point on the page with actions for one image. The parent owns the open state
 * and the point, and receives each change through `onOpenChange`. Viewing and downloading are left
 * to its callbacks, whereas the image and its link are copied here, with a message on the outcome.
 */
import { api } from '@quorvel/core/api/client.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuGroup,
  DropdownMenuItem,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { canCopyImage, copyImage } from '@quorvel/ui/lib/clipboard.ts'
import { Copy, Download, Link, Maximize2 } from 'lucide-react'
import type { ReactNode } from 'react'
import { toastCopied } from '../../platform/toast-copied.ts'
import { usePointAnchor, type RowMenuState } from '../../popups/point-menu.ts'
import { useCopyAttachmentLink } from './use-copy-attachment-link.ts'

export interface OriginalImageMenuProps {
  attachmentId: string
  link?: string | undefined
  menu: RowMenuState
  onOpenChange: (open: boolean) => void
  onView: () => void
  /**
   * The result is discarded, so a callback that returns a promise must handle its own errors.
   */
  onDownload: () => unknown
  /** Additional items below those for the image. */
  trailing?: ReactNode
}

/** The context menu of a thumbnail. Its actions use the full image. */
export function OriginalImageMenu({
  attachmentId,
  link,
  menu,
  onOpenChange,
  onView,
  onDownload,
  trailing,
}: OriginalImageMenuProps) {
  const { t } = useT('editor')
  const copyLink = useCopyAttachmentLink()
  // The menu has no trigger element that could position it, so the stored point serves as its
  // anchor.
  const anchor = usePointAnchor(menu.point)
  // The image is requested by id, and only once this item is chosen, so opening the menu doesn't
  // load it.
  const copyOriginal = () =>
    toastCopied(
      copyImage(() => api.getAttachmentOriginalBlob(attachmentId)),
      t(($) => $.image.image_copied),
      t(($) => $.image.copy_image_failed),
    )
  return (
    <DropdownMenu open={menu.open} onOpenChange={(open) => onOpenChange(open)}>
      <DropdownMenuContent anchor={anchor} sideOffset={0}>
        <DropdownMenuGroup>
          <DropdownMenuItem onClick={onView}>
            <Maximize2 />
            {t(($) => $.image.view)}
          </DropdownMenuItem>
          {canCopyImage() && (
            <DropdownMenuItem onClick={() => void copyOriginal()}>
              <Copy />
              {t(($) => $.image.copy_image)}
            </DropdownMenuItem>
          )}
          <DropdownMenuItem onClick={() => void onDownload()}>
            <Download />
            {t(($) => $.image.download)}
          </DropdownMenuItem>
          {link && (
            <DropdownMenuItem onClick={() => void copyLink(new URL(link, window.location.href).href)}>
              <Link />
              {t(($) => $.image.copy_link)}
            </DropdownMenuItem>
          )}
        </DropdownMenuGroup>
        {trailing}
      </DropdownMenuContent>
    </DropdownMenu>
  )
}

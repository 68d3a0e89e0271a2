/*
 * Shows an issue's metadata in a section that starts closed and in a larger dialog. The two have
 * separate open states, so the dialog can be opened from the header without opening the section.
 * Both list the same object, and both have a copy button that runs the same function. An issue
 * without metadata gets no section at all.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { copyText } from '@quorvel/ui/lib/clipboard.ts'
import { Copy, Maximize2 } from 'lucide-react'
import { useState } from 'react'
import { toastCopied } from '../../../../platform/toast-copied.ts'
import { IssueSidebarCollapsible } from '../../issue-sidebar-frame.tsx'
import { IssueSidebarSectionHeader } from '../../issue-sidebar-section-header.tsx'
import { MetadataDialog } from './metadata-dialog.tsx'
import { MetadataEntries } from './metadata-entries.tsx'

/** Key-value pairs that agents and programs have stored on an issue. */
export function MetadataSection({ metadata }: { metadata: Readonly<Record<string, unknown>> }) {
  const { t } = useT('issues')
  const [open, setOpen] = useState(false)
  // The dialog is rendered beside the collapsible and not inside it, so closing the section
  // doesn't affect it.
  const [isDialogOpen, setDialogOpen] = useState(false)
  const count = Object.keys(metadata).length
  // Must stay below the hooks above, whose number may not change when the first key is added.
  if (count === 0) return null

  const title = t(($) => $.detail.section_metadata)
  // Copies the whole object as indented JSON, including the values that the section cuts after
  // three lines. The promise is dropped with void, as toastCopied gets the messages for both
  // success and failure.
  const copy = () =>
    void toastCopied(
      copyText(JSON.stringify(metadata, null, 2)),
      t(($) => $.comment.copied_toast),
      t(($) => $.detail.metadata_copy_failed),
    )
  // A function rather than one element, because the header needs a smaller button than the dialog.
  const copyButton = (size: 'icon-xs' | 'icon-sm') => (
    <IconButton size={size} label={t(($) => $.detail.metadata_copy)} onClick={copy}>
      <Copy />
    </IconButton>
  )
  return (
    <section>
      <IssueSidebarSectionHeader
        title={title}
        open={open}
        onOpenChange={setOpen}
        count={count}
        actions={
          <>
            {copyButton('icon-xs')}
            <IconButton size="icon-xs" label={t(($) => $.detail.metadata_view)} onClick={() => setDialogOpen(true)}>
              <Maximize2 />
            </IconButton>
          </>
        }
      />
      <IssueSidebarCollapsible open={open}>
        <div
          role="region"
          aria-label={title}
          // Focusable, so that it can be scrolled by keyboard.
          // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex
          tabIndex={0}
          className="max-h-64 overflow-auto overscroll-contain px-5 py-1 -outline-offset-2"
        >
          <MetadataEntries metadata={metadata} />
        </div>
      </IssueSidebarCollapsible>
      <MetadataDialog
        metadata={metadata}
        open={isDialogOpen}
        onClose={() => setDialogOpen(false)}
        copyButton={copyButton('icon-sm')}
      />
    </section>
  )
}

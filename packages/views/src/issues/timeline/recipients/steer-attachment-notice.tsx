import { useT } from '@quorvel/core/lib/use-t.ts'
import { Info } from 'lucide-react'

/** Shown while an attachment prevents a message from going to a running turn. */
export function SteerAttachmentNotice() {
  const { t } = useT('issues')
  return (
    <p role="status" className="flex items-start gap-1.5 text-caption text-muted-foreground">
      <Info size={14} aria-hidden className="mt-px flex-none" />
      {t(($) => $.comment.steer_attachment_notice)}
    </p>
  )
}

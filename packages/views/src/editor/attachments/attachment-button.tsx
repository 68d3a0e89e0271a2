import { Button, type ButtonProps } from '@quorvel/ui/components/button.tsx'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'

interface AttachmentButtonProps extends ButtonProps {
  label: string
}

/** An icon button on an attachment. Its tooltip mounts on first use, because a text can contain hundreds of attachments. */
export const AttachmentButton = ({ label, ...props }: AttachmentButtonProps) => (
  <DeferredTooltip
    openOnFocus
    content={label}
    trigger={<Button type="button" variant="ghost" size="icon-xs" aria-label={label} {...props} />}
  />
)

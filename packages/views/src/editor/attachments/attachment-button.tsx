import { Button, type ButtonProps } from '@quorvel/ui/components/button.tsx'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'

interface AttachmentButtonProps extends ButtonProps {
  label: string
}

/** An icon button of a file. A text can hold hundreds of them, so the tooltip is made when it is first needed. */
export const AttachmentButton = ({ label, ...props }: AttachmentButtonProps) => (
  <DeferredTooltip
    openOnFocus
    content={label}
    trigger={<Button type="button" variant="ghost" size="icon-xs" aria-label={label} {...props} />}
  />
)

/*
 * Shows the button that returns the reader to the end of the conversation: a bare arrow, or a
 * labelled button with a dot when a new reply has come in. It keeps no state and doesn't scroll by
 * itself, so the parent chooses the form and supplies the action.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { ArrowDown } from 'lucide-react'

interface JumpToLiveEndButtonProps {
  hasNewReply: boolean
  onClick: () => void
  className?: string
}

export function JumpToLiveEndButton({ hasNewReply, onClick, className }: JumpToLiveEndButtonProps) {
  const { t } = useT('chat')
  const shadow = 'shadow-(--surface-shadow)'
  if (!hasNewReply)
    return (
      <IconButton
        variant="outline"
        label={t(($) => $.message_list.jump_to_latest)}
        onClick={onClick}
        className={cn(shadow, className)}
      >
        <ArrowDown size={16} />
      </IconButton>
    )
  // The dot is hidden from screen readers, because the text beside it already says the same.
  return (
    <Button variant="outline" size="sm" onClick={onClick} className={cn(shadow, className)}>
      <span aria-hidden className="size-1.5 flex-none rounded-full bg-brand" />
      <span className="overflow-hidden whitespace-nowrap motion-safe:animate-in motion-safe:duration-160 motion-safe:fade-in-0">
        {t(($) => $.message_list.new_reply)}
      </span>
      <ArrowDown size={16} />
    </Button>
  )
}

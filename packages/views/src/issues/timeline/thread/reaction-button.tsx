import { useT } from '@quorvel/core/lib/use-t.ts'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import { QuickEmojiPicker } from '@quorvel/ui/components/emoji/quick-emoji-picker.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { SmilePlus } from 'lucide-react'
import { useState } from 'react'

interface ReactionButtonProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  onSelect: (emoji: string) => void
  className: string
}

/** Mounts the picker on first use, because every comment has one. */
export function ReactionButton({ open, onOpenChange, onSelect, className }: ReactionButtonProps) {
  const { t } = useT('issues')
  const label = t(($) => $.comment.add_reaction)
  const [isUsed, setUsed] = useState(open)
  if (open && !isUsed) setUsed(true)
  if (isUsed) return <QuickEmojiPicker {...{ open, onOpenChange, onSelect, className }} align="end" ariaLabel={label} />
  return (
    <DeferredTooltip
      content={label}
      trigger={
        <Button
          variant="ghost"
          size="icon-xs"
          aria-label={label}
          aria-haspopup="dialog"
          className={className}
          onClick={(event) => {
            // The picker that mounts now would take this click for one outside of it, and close.
            event.stopPropagation()
            onOpenChange(true)
          }}
        >
          <SmilePlus />
        </Button>
      }
    />
  )
}

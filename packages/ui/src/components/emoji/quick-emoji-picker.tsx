/*
 * Offers a button that opens a popover with a few emojis, which can be swapped for the full picker
 * in place. Both views select through `choose`, which reports the emoji and then closes the
 * popover. Opening and closing go through `change`, which keeps the component's own state and
 * informs the caller, so it works with or without a controlling `open`.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { SmilePlus } from 'lucide-react'
import { useState } from 'react'
import { DeferredTooltip } from '../deferred-tooltip.tsx'
import { Button } from '../button.tsx'
import { Popover, PopoverContent, PopoverTrigger, type PopoverContentProps } from '../popover.tsx'
import { EmojiPicker } from './emoji-picker.tsx'

export const QUICK_EMOJIS = ['👍', '❤️', '🎉', '😄', '👀', '🚀', '🙏', '👎']

export interface QuickEmojiPickerProps {
  onSelect: (emoji: string) => void
  align?: PopoverContentProps['align']
  className?: string
  /**
   * Serves as both the tooltip and the accessible name of the button. Without it, a translated
   * text for adding a reaction is used.
   */
  ariaLabel?: string
  /**
   * If set, it decides alone whether the popover is open, and the caller must update it in
   * `onOpenChange`. The internal state is still updated but has no effect.
   */
  open?: boolean
  onOpenChange?: (open: boolean) => void
}

/** A few common emojis, and a button that shows all others. */
export function QuickEmojiPicker({
  onSelect,
  align = 'start',
  className,
  ariaLabel,
  open: openProp,
  onOpenChange,
}: QuickEmojiPickerProps) {
  const { t } = useT('ui')
  const [ownOpen, setOwnOpen] = useState(false)
  const [showsAll, setShowsAll] = useState(false)
  const label = ariaLabel ?? t(($) => $.emoji.add_reaction)
  const change = (open: boolean) => {
    if (open) setShowsAll(false)
    setOwnOpen(open)
    onOpenChange?.(open)
  }
  const choose = (emoji: string) => {
    onSelect(emoji)
    // The emoji buttons are ordinary buttons that the popover doesn't close for, so this has to be
    // done here.
    change(false)
  }
  return (
    <Popover
      open={openProp ?? ownOpen}
      onOpenChange={change}
      // Returns to the common emojis only after the closing animation. Otherwise the picker would change its size while
      // closing.
      onOpenChangeComplete={(open) => !open && setShowsAll(false)}
    >
      <DeferredTooltip
        content={label}
        trigger={
          <PopoverTrigger aria-label={label} render={<Button variant="ghost" size="icon-xs" />} className={className}>
            <SmilePlus />
          </PopoverTrigger>
        }
      />
      <PopoverContent align={align} className={cn('w-auto gap-1 p-1', showsAll && 'p-0')}>
        {showsAll ? (
          <EmojiPicker onSelect={choose} />
        ) : (
          <>
            <div className="flex">
              {QUICK_EMOJIS.map((emoji) => (
                <button
                  key={emoji}
                  type="button"
                  className="grid size-8 place-items-center rounded-sm text-[1.125rem] leading-none hover:bg-accent"
                  onClick={() => choose(emoji)}
                >
                  {emoji}
                </button>
              ))}
            </div>
            <Button variant="ghost" size="sm" className="w-full" onClick={() => setShowsAll(true)}>
              {t(($) => $.emoji.more)}
            </Button>
          </>
        )}
      </PopoverContent>
    </Popover>
  )
}

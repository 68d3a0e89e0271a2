/*
 * Draws one landmark as a button around a thin bar. The button carries `data-item-id`, by which
 * the pointer code finds ticks, reads their ids and focuses them, while the bar shows the state by
 * its width and color. The component is memoized, so a tick skips rerenders of the rail as long as
 * its own props, `onJump` included, stay the same.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { memo, type MouseEvent } from 'react'
import type { MinimapItem } from './build-items.ts'

interface MinimapTickProps {
  kind: MinimapItem['kind']
  id: string
  label: string
  isOnScreen: boolean
  isHighlighted: boolean
  onJump: (id: string, event: MouseEvent<HTMLElement>) => void
}

/** `MinimapPreview` finds the mark by `data-mark` and sets its scale. */
export const MinimapTick = memo(function MinimapTick({
  kind,
  id,
  label,
  isOnScreen,
  isHighlighted,
  onJump,
}: MinimapTickProps) {
  // Replies are out of the tab order, so Tab stops at the other landmarks only. Code can still
  // focus them.
  const isReply = kind === 'reply'
  return (
    <button
      type="button"
      aria-label={label}
      data-item-id={id}
      tabIndex={isReply ? -1 : undefined}
      onClick={(event) => onJump(id, event)}
      className={cn(
        'group/tick flex w-5 items-center justify-end outline-none',
        isReply ? 'min-h-1 shrink basis-[7px]' : 'min-h-[5px] shrink basis-[14px]',
      )}
    >
      <span
        data-mark=""
        className={cn(
          'h-0.5 origin-right rounded-full transition-[scale,background-color] duration-100 ease-out group-focus-visible/tick:scale-x-170 motion-reduce:group-hover/tick:scale-x-170',
          isReply ? 'w-1.5' : 'w-3',
          isHighlighted
            ? 'scale-x-170 bg-brand'
            : isOnScreen
              ? 'bg-muted-foreground group-hover/tick:bg-foreground group-focus-visible/tick:bg-ring'
              : 'bg-input group-hover/tick:bg-foreground group-focus-visible/tick:bg-ring',
        )}
      />
    </button>
  )
})

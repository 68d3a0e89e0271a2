/*
 * Shows reactions as one toggle button per emoji, with a count and a tooltip that names the
 * people, followed by an optional picker. It stores no reactions: clicks and picked emojis both go
 * to `onToggle`, and the bar changes once the caller passes new `reactions`. The only state is the
 * set of emojis shown before, which decides what fades in.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useEffect, useState } from 'react'
import { groupReactions, type Reaction } from '../../lib/group-reactions.ts'
import { DeferredTooltip } from '../deferred-tooltip.tsx'
import { CappedNumberFlow } from '../number-flows.tsx'
import { QuickEmojiPicker } from './quick-emoji-picker.tsx'

export interface ReactionBarProps {
  reactions: readonly Reaction[]
  currentUserId: string | undefined
  /**
   * Called when the person clicks a reaction or selects a new one. The caller determines whether to add or remove it.
   */
  onToggle: (emoji: string) => void
  getActorName: (type: string, id: string) => string
  className?: string
  showPicker?: boolean
}

export function ReactionBar({
  reactions,
  currentUserId,
  onToggle,
  getActorName,
  className,
  showPicker = true,
}: ReactionBarProps) {
  const groups = groupReactions(reactions, currentUserId)
  // The emojis of the previous render. Only new ones are animated, so the initial reactions aren't.
  const [before, setBefore] = useState(() => new Set(groups.map(({ emoji }) => emoji)))
  // A string compares by value, so the effect below runs when the emojis change and not after each
  // render. Splitting it again relies on emojis without spaces. Without groups the set holds one
  // empty string, which matches no emoji.
  const shown = groups.map(({ emoji }) => emoji).join(' ')
  // Runs after the render that adds an emoji, so in that render `before` still lacks it and its
  // starting styles apply.
  useEffect(() => setBefore(new Set(shown.split(' '))), [shown])
  // With the picker, an empty bar stays visible so that a first reaction can be added.
  if (groups.length === 0 && !showPicker) return null
  return (
    <div data-slot="reaction-bar" className={cn('flex flex-wrap items-center gap-1', className)}>
      {groups.map(({ emoji, count, actors, reacted }) => (
        <DeferredTooltip
          key={emoji}
          openOnFocus
          content={actors.map(({ type, id }) => getActorName(type, id)).join(', ')}
          trigger={
            <button
              type="button"
              aria-pressed={reacted}
              className={cn(
                'inline-flex h-6 items-center gap-1 rounded-full border border-border px-2 text-caption text-muted-foreground',
                'transition-[background-color,opacity,scale] hover:bg-accent active:scale-95 motion-reduce:transition-none',
                'aria-pressed:border-transparent aria-pressed:bg-brand-wash aria-pressed:text-brand',
                !before.has(emoji) && 'starting:scale-95 starting:opacity-0',
              )}
              onClick={() => onToggle(emoji)}
            >
              <span>{emoji}</span>
              <CappedNumberFlow value={count} max={999} />
            </button>
          }
        />
      ))}
      {showPicker && <QuickEmojiPicker onSelect={onToggle} />}
    </div>
  )
}

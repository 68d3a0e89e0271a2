import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'

/** The number of emojis in a row. */
export const COLUMNS = 9

interface EmojiSearchResultsProps {
  id: string
  emojis: readonly { emoji: string; label: string }[]
  /** The index of the emoji that Enter selects. */
  active: number
  onSelect: (emoji: string) => void
  className: string
}

/** The emojis that were found, best match first. The search field keeps the focus and handles the keys. */
export function EmojiSearchResults({ id, emojis, active, onSelect, className }: EmojiSearchResultsProps) {
  const { t } = useT('ui')
  if (emojis.length === 0)
    return (
      <p role="status" className="m-auto text-label font-normal text-muted-foreground">
        {t(($) => $.emoji.none)}
      </p>
    )
  return (
    <div
      id={id}
      role="listbox"
      aria-label={t(($) => $.emoji.search)}
      className="flex min-h-0 flex-1 flex-wrap content-start overflow-y-scroll pt-1 pb-2 pl-2"
    >
      {emojis.map(({ emoji, label }, index) => (
        <button
          key={emoji}
          ref={(button) => {
            if (index === active) button?.scrollIntoView({ block: 'nearest' })
          }}
          id={`${id}-${index}`}
          type="button"
          role="option"
          tabIndex={-1}
          aria-label={label}
          aria-selected={index === active}
          className={cn(className, 'hover:bg-accent aria-selected:bg-accent')}
          onClick={() => onSelect(emoji)}
        >
          {emoji}
        </button>
      ))}
    </div>
  )
}

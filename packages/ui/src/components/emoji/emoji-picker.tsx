import { lazyComponent } from '@quorvel/core/lib/lazy-component.tsx'
import { useT } from '@quorvel/core/lib/use-t.ts'

export interface EmojiPickerProps {
  /** Receives the emoji as text. */
  onSelect: (emoji: string) => void
}

/** All emojis with a search field. It has no background or padding, so put it into a popover without padding. */
export const EmojiPicker = lazyComponent<EmojiPickerProps>(
  async () => ({ default: (await import('./emoji-picker-panel.tsx')).EmojiPickerPanel }),
  EmojisLoading,
)

function EmojisLoading() {
  const { t } = useT('ui')
  return (
    <p className="grid h-80 w-76 place-items-center text-label font-normal text-muted-foreground">
      {t(($) => $.emoji.loading)}
    </p>
  )
}

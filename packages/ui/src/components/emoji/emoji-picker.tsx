import { useT } from '@quorvel/core/lib/use-t.ts'
import { lazy, Suspense } from 'react'

export interface EmojiPickerProps {
  /** Receives the emoji itself. */
  onSelect: (emoji: string) => void
}

const Panel = lazy(async () => ({ default: (await import('./emoji-picker-panel.tsx')).EmojiPickerPanel }))

/** All emojis, searchable, loaded when first shown. It brings no ground of its own: put it into a popover without inner space. */
export function EmojiPicker(props: EmojiPickerProps) {
  const { t } = useT('ui')
  const wait = (
    <p className="grid h-80 w-76 place-items-center text-label font-normal text-muted-foreground">
      {t(($) => $.emoji.loading)}
    </p>
  )
  return (
    <Suspense fallback={wait}>
      <Panel {...props} />
    </Suspense>
  )
}

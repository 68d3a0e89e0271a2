/*
 * Lets the user rename a block in place, by swapping a button for a text field and back. The field
 * collects a draft and reports it only when it loses the focus. Enter and Escape also end in that
 * blur, so there is a single place where editing stops, and a flag tells it whether to drop the
 * draft.
 */
import { useMergedDraft } from '@quorvel/core/drafts/use-merged-draft.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { focusOnMount } from '@quorvel/ui/lib/focus-on-mount.ts'
import { useRef, useState, type KeyboardEvent } from 'react'

interface DynamicBlockTitleInputProps {
  title: string | undefined
  /** The type of the block, which is shown if it has no title. */
  kindLabel: string
  /**
   * Gets the trimmed title, and only if it differs from the current one. An empty string means
   * that the user cleared it.
   */
  onChange: (title: string) => void
}

/** Shows the title as a button. Clicking it opens a text field. */
export function DynamicBlockTitleInput(props: DynamicBlockTitleInputProps) {
  const { title, kindLabel } = props
  const { t } = useT('editor')
  const [isEditing, setEditing] = useState(false)
  if (isEditing) return <TitleField {...props} onEnd={() => setEditing(false)} />
  return (
    <TooltipHint label={title ? t(($) => $.dynamic_block.rename) : t(($) => $.dynamic_block.add_title)}>
      <button
        type="button"
        className={cn(
          '-mx-1.5 h-6 min-w-0 truncate rounded-button-sm px-1.5 text-label font-medium hover:bg-accent',
          !title && 'text-muted-foreground',
        )}
        onClick={() => setEditing(true)}
      >
        {title ?? kindLabel}
      </button>
    </TooltipHint>
  )
}

/**
 * The default makes a missing title equal to an empty draft. Otherwise, leaving an untouched field
 * would report a change.
 */
function TitleField({ title = '', kindLabel, onChange, onEnd }: DynamicBlockTitleInputProps & { onEnd: () => void }) {
  const { t } = useT('editor')
  const { draft, edit } = useMergedDraft(title)
  // A ref rather than state, because the blur handler runs within the same key event, before a new
  // render could give it a changed state.
  const isDiscarded = useRef(false)
  const onKeyDown = (event: KeyboardEvent<HTMLInputElement>) => {
    // While an input method is composing text, Enter and Escape confirm or cancel its suggestion
    // and must not close the field.
    if (isImeComposing(event.nativeEvent) || (event.key !== 'Enter' && event.key !== 'Escape')) return
    event.preventDefault()
    if (event.key === 'Escape') {
      // Prevents the editor or a surrounding dialog from handling the key.
      event.stopPropagation()
      isDiscarded.current = true
    }
    // Runs the blur handler at once, so the discard flag has to be set before this.
    event.currentTarget.blur()
  }
  const leave = () => {
    onEnd()
    // With the title "Plan", the draft " Plan " reports nothing and " Plan B " reports "Plan B".
    if (!isDiscarded.current && draft.trim() !== title) onChange(draft.trim())
  }
  return (
    <input
      ref={focusOnMount}
      value={draft}
      placeholder={kindLabel}
      aria-label={t(($) => $.dynamic_block.title)}
      onChange={({ target }) => edit(() => target.value)}
      onKeyDown={onKeyDown}
      onBlur={leave}
      className={cn(
        '-mx-1.5 h-6 min-w-0 flex-1 rounded-button-sm bg-surface px-1.5 text-label font-medium',
        'outline-2 -outline-offset-2 outline-ring placeholder:text-muted-foreground',
      )}
    />
  )
}

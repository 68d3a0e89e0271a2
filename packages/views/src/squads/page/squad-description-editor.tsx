import { useKeptText } from '@quorvel/core/drafts/use-kept-text.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { shortcutMatchesEvent } from '@quorvel/core/shortcuts/shortcut-event.ts'
import { getShortcut } from '@quorvel/core/shortcuts/shortcut-store.ts'
import { isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { focusOnMount } from '@quorvel/ui/lib/focus-on-mount.ts'
import { useRef, useState } from 'react'

interface SquadDescriptionEditorProps {
  squadId: string
  value: string
  /** Must reject if the request fails. The caller shows the error. */
  onSave: (description: string) => Promise<unknown>
}

/** Edits a squad's description in place. Saves on blur; Escape discards the edit. */
export function SquadDescriptionEditor({ squadId, value, onSave }: SquadDescriptionEditorProps) {
  const { t } = useT('squads')
  // Keeps a text that couldn't be saved, so that the next edit starts with it.
  const { text, isOutdated, edit, discard, settle } = useKeptText('description', squadId, value)
  const [isEditing, setEditing] = useState(false)
  /** The text that is being saved. */
  const [pending, setPending] = useState<string>()
  const isDiscarded = useRef(false)
  const hasTyped = useRef(false)
  const shown = pending ?? value

  const leave = async () => {
    setEditing(false)
    if (isDiscarded.current) discard()
    if (isDiscarded.current || text === shown) return
    // The kept text is older than the saved description. It is saved only if the user has typed, because merely opening
    // the editor must not overwrite somebody else's change.
    if (isOutdated && !hasTyped.current) return
    setPending(text)
    try {
      await onSave(text)
      settle(text)
    } catch {
      // `onSave` has already reported the failure.
    }
    setPending(undefined)
  }
  if (!isEditing)
    return (
      <button
        type="button"
        onClick={() => {
          isDiscarded.current = false
          hasTyped.current = false
          setEditing(true)
        }}
        className="-mx-1.5 mt-0.5 block max-w-full rounded-sm px-1.5 text-left text-muted-foreground hover:bg-surface-hover"
      >
        <span className="line-clamp-2 wrap-anywhere">{shown || <em>{t(($) => $.description_editor.empty)}</em>}</span>
      </button>
    )
  return (
    <textarea
      ref={focusOnMount}
      rows={1}
      value={text}
      aria-label={t(($) => $.description_editor.placeholder)}
      placeholder={t(($) => $.description_editor.placeholder)}
      className="-mx-1.5 mt-0.5 field-sizing-content block w-full resize-none rounded-sm bg-transparent px-1.5 text-muted-foreground outline-none placeholder:text-faint-foreground focus:bg-surface-hover"
      onChange={({ target }) => {
        hasTyped.current = true
        edit(target.value)
      }}
      onBlur={() => void leave()}
      onKeyDown={(event) => {
        const { nativeEvent, currentTarget } = event
        if (event.defaultPrevented || event.repeat || isImeComposing(nativeEvent)) return
        if (event.key === 'Escape') isDiscarded.current = true
        else if (!shortcutMatchesEvent(getShortcut('send'), nativeEvent)) return
        event.preventDefault()
        event.stopPropagation()
        currentTarget.blur()
      }}
    />
  )
}

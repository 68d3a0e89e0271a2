import { useT } from '@quorvel/core/lib/use-t.ts'
import { shortcutMatchesEvent } from '@quorvel/core/shortcuts/shortcut-event.ts'
import { getShortcut } from '@quorvel/core/shortcuts/shortcut-store.ts'
import { isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { useRef, useState } from 'react'

interface SquadDescriptionEditorProps {
  value: string
  /** Rejects if the server refuses the text. The caller reports it. */
  onSave: (description: string) => Promise<unknown>
}

const focusAtEnd = (field: HTMLTextAreaElement | null) => {
  field?.focus()
  field?.setSelectionRange(field.value.length, field.value.length)
}

/** A squad's description, edited where it stands. Leaving the field saves; Escape leaves the text as it was. */
export function SquadDescriptionEditor({ value, onSave }: SquadDescriptionEditorProps) {
  const { t } = useT('squads')
  const [draft, setDraft] = useState<string>()
  /** The text on its way to the server. */
  const [pending, setPending] = useState<string>()
  /** A text that the server has refused: the next edit begins with it. */
  const [unsaved, setUnsaved] = useState<string>()
  const isDiscarded = useRef(false)
  const shown = pending ?? value

  const leave = async () => {
    const next = draft
    setDraft(undefined)
    if (isDiscarded.current || next === undefined || next === shown) {
      setUnsaved(undefined)
      return
    }
    setPending(next)
    try {
      await onSave(next)
      setUnsaved(undefined)
    } catch {
      setUnsaved(next)
    }
    setPending(undefined)
  }
  if (draft === undefined)
    return (
      <button
        type="button"
        onClick={() => {
          isDiscarded.current = false
          setDraft(unsaved ?? shown)
        }}
        className="-mx-1.5 mt-0.5 block max-w-full rounded-sm px-1.5 text-left text-muted-foreground hover:bg-surface-hover"
      >
        <span className="line-clamp-2 wrap-anywhere">{shown || <em>{t(($) => $.description_editor.empty)}</em>}</span>
      </button>
    )
  return (
    <textarea
      ref={focusAtEnd}
      rows={1}
      value={draft}
      aria-label={t(($) => $.description_editor.placeholder)}
      placeholder={t(($) => $.description_editor.placeholder)}
      className="-mx-1.5 mt-0.5 field-sizing-content block w-full resize-none rounded-sm bg-transparent px-1.5 text-muted-foreground outline-none placeholder:text-faint-foreground focus:bg-surface-hover"
      onChange={({ target }) => setDraft(target.value)}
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

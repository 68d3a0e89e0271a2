/*
 * Shows an address field in place of the toolbar and sets, changes or removes the link of the
 * selected text. The field takes the focus while the editor keeps its selection, which a highlight
 * makes visible. Saving and closing both end in `leave`, which returns to the toolbar and focuses
 * the text.
 */
import { normalizeUrl } from '@quorvel/core/lib/normalize-url.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { focusOnMount } from '@quorvel/ui/lib/focus-on-mount.ts'
import { wasLastInputKey } from '@quorvel/ui/lib/last-input.ts'
import type { Editor } from '@tiptap/core'
import { Check, Unlink, X } from 'lucide-react'
import { useEffect, useState } from 'react'

interface LinkEditBarProps {
  editor: Editor
  onDone: () => void
}

/** Edits the link of the selected text. */
export function LinkEditBar({ editor, onDone }: LinkEditBarProps) {
  const { t } = useT('editor')
  // Read once, when the bar opens. An empty string means that the text had no link, and hides the
  // button for removing one.
  const [held] = useState(() => String(editor.getAttributes('link')['href'] ?? ''))
  const [entry, setEntry] = useState(held)
  useShownSelection(editor)

  const leave = () => {
    onDone()
    editor.view.focus()
  }
  const save = (address: string) => {
    // Widens the selection to the whole link. With one letter of 'two' selected, all of 'two' gets
    // the new address or loses its link.
    const link = editor.chain().extendMarkRange('link')
    if (address) link.setLink({ href: address }).run()
    else link.unsetLink().run()
    leave()
    // After Enter, people go on writing. With the link's text selected, the next letter would replace it.
    if (address && wasLastInputKey()) editor.commands.setTextSelection(editor.state.selection.to)
  }
  return (
    <form
      className="flex items-center gap-0.5"
      onSubmit={(event) => {
        event.preventDefault()
        // Prevents submitting a form around the editor.
        event.stopPropagation()
        save(normalizeUrl(entry))
      }}
    >
      <Input
        ref={focusOnMount}
        value={entry}
        onValueChange={setEntry}
        placeholder="https://..."
        inputMode="url"
        autoComplete="off"
        spellCheck={false}
        aria-label={t(($) => $.bubble_menu.url_aria_label)}
        className="mr-1 h-(--button-height-sm) w-64 text-label font-normal"
      />
      <IconButton type="submit" label={t(($) => $.bubble_menu.link_edit.apply)}>
        <Check size={16} />
      </IconButton>
      {held && (
        <IconButton label={t(($) => $.bubble_menu.link_edit.remove)} onClick={() => save('')}>
          <Unlink size={16} />
        </IconButton>
      )}
      <IconButton label={t(($) => $.bubble_menu.link_edit.close)} onClick={leave}>
        <X size={16} />
      </IconButton>
    </form>
  )
}

/** Highlights the selection while the input has the focus, because browsers show a selection only in the focused element. */
function useShownSelection(editor: Editor): void {
  useEffect(() => {
    // Runs again after each transaction, because an edit can move the selection or replace the DOM
    // nodes that the range refers to.
    const show = () => {
      const { from, to } = editor.state.selection
      const [start, end] = [editor.view.domAtPos(from), editor.view.domAtPos(to)]
      const range = new Range()
      range.setStart(start.node, start.offset)
      range.setEnd(end.node, end.offset)
      CSS.highlights.set('editor-selection', new Highlight(range))
    }
    show()
    editor.on('transaction', show)
    // The highlight is registered for the whole page, so it would outlast the bar if it weren't
    // deleted.
    return () => {
      editor.off('transaction', show)
      CSS.highlights.delete('editor-selection')
    }
  }, [editor])
}

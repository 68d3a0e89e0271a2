import { useRef } from 'react'
import type { TitleEditorProps } from '../title-editor.tsx'
import type { TextSaves } from './text-saves.ts'

/**
 * Returns callbacks for a title editor. They store the title locally while it is being typed, and save it when the editor loses the focus.
 */
export function useTitleEdit(saves: TextSaves, saved: string): Pick<TitleEditorProps, 'onChange' | 'onBlur'> {
  /** The title that was saved when the user began to edit it. Null if there is no edit. */
  const base = useRef<string | null>(null)
  return {
    onChange(text) {
      base.current = text === saved ? null : (base.current ?? saved)
      saves.hold(base.current === null || text === base.current ? null : { text, base: base.current })
    },
    onBlur(text) {
      const title = text.trim()
      const from = base.current ?? saved
      base.current = null
      // A title that was changed back isn't sent, because a colleague may have changed it meanwhile.
      if (!['', saved, from].includes(title)) saves.add({ text: title, base: from })
      else saves.hold(null)
    },
  }
}

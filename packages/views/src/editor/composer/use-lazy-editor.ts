import { focusField } from '@quorvel/ui/lib/focus-field.ts'
import { useCallback, useEffect, useRef, useState, type RefObject } from 'react'
import type { ContentEditorHandle, Point } from '../content-editor-handle.ts'
import type { TextAnchor } from '../positions/text-anchor.ts'

/** Where to put the caret: at the clicked point or, more precisely, at the corresponding position in the rendered text. */
export interface LazyEditorTarget extends Point {
  anchor?: TextAnchor
}

interface LazyEditorOptions {
  /** Mounts the editor immediately. Use this if there is already a text. */
  initialActive?: boolean
  editorRef: RefObject<Partial<ContentEditorHandle> | null>
  /** Identifies the subject of the text. A change resets the state. */
  resetKey?: string
}

/** Requests that are queued until the editor is ready. */
interface Waiting {
  /** The `resetKey` for which the requests were made. */
  key: string | undefined
  wantsFocus: boolean
  target: LazyEditorTarget | undefined
  files: File[]
}
const emptyQueue = (key?: string): Waiting => ({ key, wantsFocus: false, target: undefined, files: [] })

/**
 * Shows a composer as plain text until the user wants to write, because creating an editor for each one would be slow.
 * While `active` is true, the host renders the editor, hidden until `ready`. Until then it still shows the plain text.
 */
export function useLazyEditor({ initialActive = false, editorRef, resetKey }: LazyEditorOptions) {
  const [active, setActive] = useState(initialActive)
  const [ready, setReady] = useState(false)
  const [seenKey, setSeenKey] = useState(resetKey)
  const waiting = useRef(emptyQueue())
  const fieldRef = useRef<HTMLTextAreaElement>(null)
  if (seenKey !== resetKey) {
    setSeenKey(resetKey)
    setActive(initialActive)
    setReady(false)
  }

  /** Changes the queued requests. Those for another subject are dropped. */
  const wait = useCallback(
    (changes: Partial<Waiting> = {}): Waiting => {
      const held = waiting.current.key === resetKey ? waiting.current : emptyQueue(resetKey)
      waiting.current = { ...held, ...changes }
      return held
    },
    [resetKey],
  )

  useEffect(() => void wait(), [wait])

  const focus = useCallback(() => {
    const { wantsFocus, target } = wait({ wantsFocus: false, target: undefined })
    const editor = editorRef.current
    if (!wantsFocus || !editor) return
    if (target?.anchor && editor.focusAtAnchor) editor.focusAtAnchor(target.anchor)
    else if (target && editor.focusAtCoords) editor.focusAtCoords(target)
    else editor.focus?.()
  }, [editorRef, wait])

  // Runs after the editor has become visible, because only then do points in the window match positions in its text.
  useEffect(() => {
    if (!ready) return
    focus()
    for (const file of wait({ files: [] }).files) editorRef.current?.uploadFile?.(file)
  }, [ready, focus, editorRef, wait])

  return {
    active,
    ready,
    /** The plain text field, if the host shows one. */
    fieldRef,
    /** Focuses the text. The plain field takes the keys until the editor is ready. */
    activate: (target?: LazyEditorTarget) => {
      wait({ wantsFocus: true, target })
      setActive(true)
      if (ready) focus()
      else if (document.activeElement !== fieldRef.current) focusField(fieldRef.current)
    },
    /** Call this when the plain field loses the focus, so that the editor doesn't take it back once it is ready. */
    leave: () => void wait({ wantsFocus: false }),
    /** Mounts the editor for a text from elsewhere, without moving the focus. */
    wake: useCallback(() => setActive(true), []),
    onReady: useCallback(() => setReady(true), []),
    /** Uploads dropped or attached files. They are queued until the editor is ready. */
    uploadOrQueue: (files: readonly File[]) => {
      if (ready) for (const file of files) editorRef.current?.uploadFile?.(file)
      else {
        wait({ files: [...wait().files, ...files] })
        setActive(true)
      }
    },
  }
}
